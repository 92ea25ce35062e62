/*
 * Reads one JSON value in a single pass, with m_next moving towards m_end. NextToken skips blanks
 * and tells what comes: it takes braces, commas and opening quotes with it, but leaves a number
 * where it begins. ReadValue then picks the method for the token, and containers call it again for
 * what they hold. A container that breaks off gives null; GiveUp also jumps to the end, whereupon
 * the containers around it find no token and become null as well.
 */
#include "engine/json/JsonReader.h"

#include "engine/text/Utf16.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>

#include <double-conversion/double-conversion.h>

namespace Engine
{

namespace
{

// For each byte, whether it is one of a set.
using ByteSet = std::array<bool, 256>;

constexpr ByteSet MakeSet(std::string_view bytes)
{
    ByteSet set{};
    for (const char byte : bytes)
        set[static_cast<unsigned char>(byte)] = true;
    return set;
}

constexpr ByteSet Blanks = MakeSet("\t\n\r ");
constexpr ByteSet WordEnds = MakeSet("\t\n\r \",:[]{}");

// What stands for itself within a string.
constexpr ByteSet PlainText = []
{
    // Control characters count as plain, so a line break within a string is kept. Bytes from 0x80
    // on go to AppendCharacter.
    ByteSet set{};
    std::fill_n(set.begin(), 0x80, true);
    set['"'] = set['\\'] = false;
    return set;
}();

constexpr bool Contains(const ByteSet& set, char byte)
{
    // By way of unsigned char, since a plain char may be negative and would index before the set.
    return set[static_cast<unsigned char>(byte)];
}

constexpr double PowersOfTen[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

constexpr bool IsDigit(char byte)
{
    return byte >= '0' && byte <= '9';
}

} // namespace

// ---- Tokens --------------------------------------------------------------------------------------------------------

JsonReader::Token JsonReader::NextToken()
{
    while (m_next != m_end && Contains(Blanks, *m_next))
        ++m_next;
    switch (const unsigned char byte = ReadByte())
    {
    case End:
        return Token::None;
    case '{':
        return Token::CurlyOpen;
    case '}':
        return Token::CurlyClose;
    case '[':
        return Token::SquaredOpen;
    case ']':
        return Token::SquaredClose;
    case ':':
        return Token::Colon;
    case ',':
        return Token::Comma;
    case '"':
        return Token::String;
    default:
        // The byte is part of the number or word itself, so it is given back.
        --m_next;
        return byte == '-' || IsDigit(char(byte)) ? Token::Number : ReadWord();
    }
}

JsonReader::Token JsonReader::ReadWord()
{
    const char* start = m_next;
    // Takes the whole word even if it is unknown: nullx is one word, and gives None.
    m_next = std::find_if(m_next, m_end, [](char byte) { return Contains(WordEnds, byte); });
    const std::string_view word(start, m_next);
    if (word == "false")
        return Token::False;
    if (word == "true")
        return Token::True;
    return word == "null" ? Token::Null : Token::None;
}

// ---- Values --------------------------------------------------------------------------------------------------------

JsonValue JsonReader::ReadValue(Token token)
{
    switch (token)
    {
    case Token::CurlyOpen:
    case Token::SquaredOpen:
        return ReadContainer(token);
    case Token::String:
        return ReadString();
    case Token::Number:
        return ReadNumber();
    case Token::True:
        return true;
    case Token::False:
        return false;
    // Also for a token that can't begin a value: in {"a":} the brace is used up here, so the
    // object lacks its end and becomes null too.
    default:
        return {};
    }
}

JsonValue JsonReader::ReadContainer(Token opening)
{
    if (m_depth == JSON::DeepestNesting)
        return GiveUp();
    ++m_depth;
    JsonValue container = opening == Token::CurlyOpen ? ReadObject() : ReadArray();
    --m_depth;
    return container;
}

// Anything but a brace or a comma begins a key, which then goes on up to the next quote.
JsonValue JsonReader::ReadObject()
{
    JsonDictionary dictionary;
    for (;;)
    {
        const Token token = NextToken();
        if (token == Token::CurlyClose)
            return dictionary;
        if (token == Token::Comma)
            continue;
        if (token == Token::None)
            return {};
        std::string key = ReadString();
        if (NextToken() != Token::Colon)
            return {};
        // A key that comes again replaces the earlier value.
        dictionary[std::move(key)] = ReadValue(NextToken());
    }
}

JsonValue JsonReader::ReadArray()
{
    JsonList list;
    for (;;)
    {
        const Token token = NextToken();
        if (token == Token::SquaredClose)
            return list;
        if (token == Token::None)
            return {};
        // Commas are passed over, not counted: [1 2] and [1,,2] both give two values.
        if (token != Token::Comma)
            list.push_back(ReadValue(token));
    }
}

JsonValue JsonReader::GiveUp()
{
    m_next = m_end;
    return {};
}

// ---- Strings -------------------------------------------------------------------------------------------------------

std::string JsonReader::ReadString()
{
    std::string text;
    for (;;)
    {
        const char* start = m_next;
        while (m_next != m_end && Contains(PlainText, *m_next))
            ++m_next;
        text.append(start, m_next);

        const unsigned char byte = ReadByte();
        // A text that ends early gives what was read so far, without an error.
        if (byte == '"' || byte == End || !(byte == '\\' ? AppendEscape(text) : AppendCharacter(text, byte)))
            return text;
    }
}

// False at the end of the text. Escapes that don't exist are dropped.
bool JsonReader::AppendEscape(std::string& text)
{
    switch (const unsigned char byte = ReadByte())
    {
    case End:
        return false;
    case '"':
    case '/':
    case '\\':
        text += char(byte);
        break;
    case 'b':
        text += '\b';
        break;
    case 'f':
        text += '\f';
        break;
    case 'n':
        text += '\n';
        break;
    case 'r':
        text += '\r';
        break;
    case 't':
        text += '\t';
        break;
    case 'u':
        AppendUtf16Unit(text, ReadHexadecimal());
        break;
    default:
        break;
    }
    return true;
}

char16_t JsonReader::ReadHexadecimal()
{
    const char* end = m_next + std::min<std::ptrdiff_t>(4, m_end - m_next);
    std::uint16_t unit = 0;
    // from_chars stops at the first byte that isn't a hexadecimal digit: in 12G4 after two, short
    // of the end.
    if (end - m_next != 4 || std::from_chars(m_next, end, unit, 16).ptr != end)
        throw FormatError("Input string was not in a correct format: a \\u escape without four digits");
    m_next = end;
    return unit;
}

// Puts a UTF-8 sequence together, false when the text ends within it. The bytes after the first aren't checked.
bool JsonReader::AppendCharacter(std::string& text, unsigned char lead)
{
    const int more = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    // The shift binds first: 0x3F >> 2 is 0x0F, which leaves the payload of a three-byte lead. E2
    // 82 AC gives 2, then 0x82, then 0x20AC. A stray byte from 0x80 to 0xBF becomes the code point
    // of its own value.
    char32_t codePoint = more == 0 ? lead : lead & 0x3F >> more;
    for (int i = 0; i < more; ++i)
    {
        const unsigned char byte = ReadByte();
        if (byte == End)
            return false;
        codePoint = codePoint << 6 | (byte & 0x3F);
    }
    if (more == 3)
    {
        AppendUtf16Unit(text, HighSurrogate(codePoint));
        codePoint = LowSurrogate(codePoint);
    }
    AppendUtf16Unit(text, char16_t(codePoint));
    return true;
}

// ---- Numbers -------------------------------------------------------------------------------------------------------

JsonValue JsonReader::ReadNumber()
{
    const char* start = m_next;
    const bool isNegative = *m_next == '-';
    m_next += isNegative;
    const std::uint64_t whole = ReadDigits(0);
    // Negating the unsigned number wraps, so -9223372036854775808 comes out right though its
    // digits alone don't fit a signed one. A lone minus gives 0.
    if (IsAtWordEnd())
        return std::int64_t(isNegative ? -whole : whole);

    if (*m_next == '.')
    {
        // Up to 15 digits and their power of ten are exact as doubles, so one division rounds correctly.
        const char* point = m_next++;
        // The digits go on behind the whole ones: 12.5 gives 125, which is divided by 10. The 16
        // bytes allowed include the point and a minus.
        const std::uint64_t digits = ReadDigits(whole);
        if (m_next - start <= 16 && m_next - point > 1 && IsAtWordEnd())
            return (isNegative ? -1 : 1) * double(digits) / PowersOfTen[m_next - point - 1];
        m_next = point;
    }
    // Looks at the rest of the word, not just at the next byte: 1-2.5 gives 1 as a double, then
    // -2.5. 12ab has neither, so it gives the integer 12 and leaves ab for the next token.
    if (IsExponent() || HasPointAhead())
    {
        m_next = start;
        return ReadFloat();
    }
    return std::int64_t(isNegative ? -whole : whole);
}

// Goes on with a number that began before. Too many digits wrap around.
std::uint64_t JsonReader::ReadDigits(std::uint64_t number)
{
    for (; m_next != m_end && IsDigit(*m_next); ++m_next)
        number = number * 10 + std::uint64_t(*m_next - '0');
    return number;
}

bool JsonReader::IsAtWordEnd() const
{
    return m_next == m_end || Contains(WordEnds, *m_next);
}

bool JsonReader::IsExponent() const
{
    if (*m_next != 'e' && *m_next != 'E')
        return false;
    // Without a digit behind it the e isn't part of the number: 2e gives the integer 2.
    const char* digit = m_next + 1;
    if (digit != m_end && (*digit == '+' || *digit == '-'))
        ++digit;
    return digit != m_end && IsDigit(*digit);
}

// Whether the word that begins or goes on here holds a point. One word may hold many numbers, so it is searched once.
bool JsonReader::HasPointAhead()
{
    // Until m_next reaches m_wordEnd it is still in the word searched before. Keeping the last
    // point is enough: if that lies behind, none is ahead.
    if (m_wordEnd <= m_next)
    {
        m_lastPoint = nullptr;
        for (m_wordEnd = m_next; m_wordEnd != m_end && !Contains(WordEnds, *m_wordEnd); ++m_wordEnd)
        {
            if (*m_wordEnd == '.')
                m_lastPoint = m_wordEnd;
        }
    }
    return m_lastPoint >= m_next;
}

// The number ends where the conversion does, which may be within the word.
JsonValue JsonReader::ReadFloat()
{
    using Converter = double_conversion::StringToDoubleConverter;
    // Trailing junk is allowed because the rest of the text follows the number; length tells where
    // the number ended.
    static const Converter s_converter(
        Converter::ALLOW_TRAILING_JUNK | Converter::ALLOW_TRAILING_SPACES | Converter::ALLOW_SPACES_AFTER_SIGN, 0,
        std::numeric_limits<double>::quiet_NaN(), nullptr, nullptr);
    int length = 0;
    const auto rest = std::min<std::ptrdiff_t>(m_end - m_next, std::numeric_limits<int>::max());
    const double number = s_converter.StringToDouble(m_next, int(rest), &length);
    // Nothing could be converted, as with -e5.
    if (length == 0)
        return GiveUp();
    m_next += length;
    return number;
}

} // namespace Engine
