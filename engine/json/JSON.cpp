#include "engine/json/JSON.h"

#include "engine/json/JsonChecker.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

#include <algorithm>
#include <stdexcept>

namespace Engine
{

namespace
{

// Where a thread writes its texts before their length is known. It stays for the next text unless it grew very large.
thread_local std::string s_buffer;

std::string_view Write(const JsonValue& value, const JsonStyle& style)
{
    constexpr std::size_t LargestKept = 512 * 1024;
    if (s_buffer.size() > LargestKept)
        s_buffer = std::string();
    return JsonWriter(s_buffer, style).Write(value);
}

} // namespace

JsonValue JSON::Deserialise(std::string_view utf8)
{
    return JsonReader(utf8).Read();
}

JsonValue JSON::Deserialise(std::span<const std::uint8_t> utf8)
{
    return Deserialise(std::string_view(reinterpret_cast<const char*>(utf8.data()), utf8.size()));
}

JsonValue JSON::Parse(std::string_view utf8)
{
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF"; // Some editors begin files with it.
    std::string text(utf8.substr(utf8.starts_with(ByteOrderMark) ? ByteOrderMark.size() : 0));
    JsonChecker(text).Check();
    return Deserialise(text);
}

std::string JSON::Serialise(const JsonValue& value, const JsonStyle& style)
{
    return std::string(Write(value, style));
}

std::size_t JSON::Serialise(const JsonValue& value, std::span<std::uint8_t> buffer, const JsonStyle& style)
{
    const std::string_view text = Write(value, style);
    if (text.size() > buffer.size())
        throw std::out_of_range("The buffer is too small for the text");
    std::ranges::copy(text, buffer.begin());
    return text.size();
}

} // namespace Engine
