#include "engine/json/JsonWriter.h"

#include "engine/text/Utf16.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <stdexcept>

#include <double-conversion/double-conversion.h>

namespace Engine
{

namespace
{

constexpr std::size_t LongestNumber = 32;
constexpr std::size_t LongestEscape = 12; // Two units of a surrogate pair.

// For each byte of a text: 0 when it stands for itself, the letter of its short escape, or 'u' for all others.
constexpr std::array<char, 256> Escapes = []
{
    std::array<char, 256> escapes{};
    for (std::size_t byte = 0; byte < escapes.size(); ++byte)
        escapes[byte] = byte < ' ' || byte > '~' ? 'u' : '\0';
    escapes['"'] = '"';
    escapes['\\'] = '\\';
    escapes['\b'] = 'b';
    escapes['\f'] = 'f';
    escapes['\n'] = 'n';
    escapes['\r'] = 'r';
    escapes['\t'] = 't';
    return escapes;
}();

char EscapeOf(char byte)
{
    return Escapes[static_cast<unsigned char>(byte)];
}

char* PutEscape(char* next, char32_t unit)
{
    constexpr std::string_view Digits = "0123456789abcdef";
    const char escape[] = {
        '\\', 'u', Digits[unit >> 12], Digits[unit >> 8 & 15], Digits[unit >> 4 & 15], Digits[unit & 15]};
    return std::ranges::copy(escape, next).out;
}

// The next character of a text that isn't empty. The halves of a surrogate pair may stand apart there and come together
// here; one that lacks its other half is an error, unless the text ends with it.
char32_t TakeCharacter(std::string_view& text)
{
    const char32_t first = TakeCodePoint(text);
    if (!IsSurrogate(first) || text.empty())
        return first;
    const char32_t second = TakeCodePoint(text);
    if (!IsHighSurrogate(first) || !IsLowSurrogate(second))
        throw std::invalid_argument("The text holds half of a surrogate pair");
    return JoinSurrogates(first, second);
}

// Puts down a number of at most 15 digits with up to 9 decimals, as people write them. Each such number has a double
// of its own, so when that is the one given, no shorter number reads back to it. Null for all others.
char* PutShortNumber(char* next, double size)
{
    constexpr std::uint64_t Scale = 1'000'000'000;
    if (size >= 1e6)
        return nullptr;
    const auto scaled = std::uint64_t(size * Scale + 0.5);
    if (double(scaled) / Scale != size)
        return nullptr;
    char* point = std::to_chars(next, next + 10, scaled / Scale).ptr;
    char* end = std::to_chars(point, point + 10, Scale + scaled % Scale).ptr; // The 1 keeps the zeros behind it.
    *point = '.';
    while (end[-1] == '0')
        --end;
    return end[-1] == '.' ? end - 1 : end;
}

// Puts down a number that needs no exponent, as nearly all are. The converter would give the same text, only later.
char* PutPlainNumber(char* next, double number)
{
    if (number < 0)
        *next++ = '-';
    const double size = std::abs(number);
    char* end = PutShortNumber(next, size);
    return end ? end : std::to_chars(next, next + LongestNumber, size, std::chars_format::fixed).ptr;
}

// Puts down the fewest digits that read back to the same number, with an exponent from 1E+15 on and below 0.0001.
template<std::floating_point T>
char* PutFloat(char* next, T number)
{
    using Converter = double_conversion::DoubleToStringConverter;
    static const Converter s_converter(
        Converter::EMIT_POSITIVE_EXPONENT_SIGN | Converter::UNIQUE_ZERO, nullptr, nullptr, 'E', -4, 15, 0, 0);
    if (!std::isfinite(number))
        return std::ranges::copy(std::string_view("null"), next).out;
    double_conversion::StringBuilder builder(next, LongestNumber);
    if constexpr (std::same_as<T, float>)
        s_converter.ToShortestSingle(number, &builder);
    else
        s_converter.ToShortest(number, &builder);
    const int length = builder.position();
    builder.Finalize();
    return next + length;
}

} // namespace

std::string_view JsonWriter::Write(const JsonValue& value)
{
    WriteValue(value);
    return {m_buffer.data(), m_length};
}

void JsonWriter::WriteValue(const JsonValue& value)
{
    value.Visit([this](const auto& content) { WriteContent(content); });
}

// ---- Numbers -------------------------------------------------------------------------------------------------------

void JsonWriter::WriteContent(std::integral auto number)
{
    char* next = Room(LongestNumber);
    Advance(std::to_chars(next, next + LongestNumber, number).ptr);
}

void JsonWriter::WriteContent(float number)
{
    Advance(PutFloat(Room(LongestNumber), number));
}

void JsonWriter::WriteContent(double number)
{
    const double size = std::abs(number);
    const bool isPlain = size >= 1e-4 && size < 1e15;
    char* next = Room(LongestNumber);
    Advance(isPlain ? PutPlainNumber(next, number) : PutFloat(next, number));
}

// ---- Texts ---------------------------------------------------------------------------------------------------------

void JsonWriter::WriteContent(std::string_view text)
{
    Append("\"");
    for (;;)
    {
        char* next = Room(text.size() + LongestEscape);
        const char* from = text.data();
        const char* end = from + text.size();
        while (from != end && !EscapeOf(*from))
            *next++ = *from++;
        text = {from, end};
        if (text.empty())
        {
            *next++ = '"';
            return Advance(next);
        }
        if (const char escape = EscapeOf(*from); escape == 'u')
            next = PutCharacter(next, TakeCharacter(text));
        else
        {
            *next++ = '\\';
            *next++ = escape;
            text.remove_prefix(1);
        }
        Advance(next);
    }
}

char* JsonWriter::PutCharacter(char* next, char32_t character) const
{
    if (IsSurrogate(character))
        return next;
    if (m_style.m_disableCharacterReEncoding && character > '~')
    {
        std::string utf8;
        AppendUtf8(utf8, character);
        return std::ranges::copy(utf8, next).out;
    }
    if (character < 0x10000)
        return PutEscape(next, character);
    return PutEscape(PutEscape(next, HighSurrogate(character)), LowSurrogate(character));
}

// ---- Containers ----------------------------------------------------------------------------------------------------

void JsonWriter::WriteContent(const JsonList& list)
{
    BeginLine();
    Indent();
    Append("[");
    WriteMembers(list, [this](const JsonValue& value) { WriteValue(value); });
    Append("]");
}

void JsonWriter::WriteContent(const JsonDictionary& dictionary)
{
    Append("{");
    WriteMembers(
        dictionary,
        [this](const JsonDictionary::value_type& member)
        {
            WriteContent(std::string_view(member.first));
            Append(m_style.m_applyFormatting ? ": " : ":");
            WriteValue(member.second);
        });
    Append("}");
}

template<class Members, class WriteMember>
void JsonWriter::WriteMembers(const Members& members, WriteMember writeMember)
{
    BeginLine();
    ++m_level;
    bool isFirst = true;
    for (const auto& member : members)
    {
        if (!std::exchange(isFirst, false))
        {
            Append(",");
            BeginLine();
        }
        Indent();
        writeMember(member);
    }
    --m_level;
    BeginLine();
    Indent();
}

void JsonWriter::BeginLine()
{
    if (m_style.m_applyFormatting)
        Append("\n");
}

void JsonWriter::Indent()
{
    for (int i = 0; m_style.m_applyFormatting && i < m_level; ++i)
        Append("\t");
}

} // namespace Engine
