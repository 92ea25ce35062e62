#pragma once

#include "engine/json/JSON.h"

#include <algorithm>

namespace Engine
{

// Writes one value into a buffer that grows as needed; see JSON::Serialise.
class JsonWriter
{
public:
    JsonWriter(std::string& buffer, const JsonStyle& style) : m_buffer(buffer), m_style(style) {}

    // The text, at the front of the buffer.
    std::string_view Write(const JsonValue& value);

private:
    // The place for the next bytes, with room for so many. They count once Advance is told where they end.
    char* Room(std::size_t count)
    {
        if (m_buffer.size() - m_length < count)
            m_buffer.resize(std::max(m_buffer.size() * 2, m_length + count));
        return m_buffer.data() + m_length;
    }
    void Advance(const char* end) { m_length = std::size_t(end - m_buffer.data()); }
    void Append(std::string_view text) { Advance(std::ranges::copy(text, Room(text.size())).out); }

    void WriteValue(const JsonValue& value);
    void WriteContent(std::nullptr_t) { Append("null"); }
    void WriteContent(bool value) { Append(value ? "true" : "false"); }
    void WriteContent(std::integral auto number);
    void WriteContent(float number);
    void WriteContent(double number);
    void WriteContent(std::string_view text);
    void WriteContent(const JsonList& list);
    void WriteContent(const JsonDictionary& dictionary);

    char* PutCharacter(char* next, char32_t character) const;

    template<class Members, class WriteMember>
    void WriteMembers(const Members& members, WriteMember writeMember);
    void BeginLine();
    void Indent();

    std::string& m_buffer;
    std::size_t m_length = 0;
    JsonStyle m_style;
    int m_level = 0;
};

} // namespace Engine
