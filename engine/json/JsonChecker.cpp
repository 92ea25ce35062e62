/*
 * Walks through a text by recursive descent, with a method for each part of the grammar. m_next is
 * where the walk has come to: a method goes behind what it accepts, and Fail throws at the first
 * thing that doesn't fit, so no result has to be handed back. SkipBlanks writes over comments in
 * the caller's own text, and is called just between tokens, so that // within a string stays.
 */
#include "engine/json/JsonChecker.h"

#include "engine/json/JSON.h"
#include "engine/text/Format.h"
#include "engine/text/Utf16.h"

#include <algorithm>
#include <charconv>

namespace Engine
{

namespace
{

constexpr std::string_view Digits = "0123456789";
constexpr std::string_view HexadecimalDigits = "0123456789abcdefABCDEF";

} // namespace

void JsonChecker::Check()
{
    CheckValue();
    SkipBlanks();
    if (m_next != m_text.size())
        Fail("expected the end");
}

void JsonChecker::CheckValue()
{
    SkipBlanks();
    if (Take("{"))
        CheckMembers("}");
    else if (Take("["))
        CheckMembers("]");
    else if (Take("\""))
        CheckString();
    else if (IsNext("-0123456789"))
        CheckNumber();
    else if (!Take("true") && !Take("false") && !Take("null"))
        Fail("expected a value");
}

void JsonChecker::CheckMembers(std::string_view end)
{
    // The reader has the same limit, and would give null beyond it.
    if (++m_depth > JSON::DeepestNesting)
        Fail("nested too deeply");
    SkipBlanks();
    if (!Take(end))
    {
        // After a comma a member has to follow, so [1,] fails where the next value should be.
        do
        {
            if (end == "}")
                CheckKey();
            CheckValue();
            SkipBlanks();
        } while (Take(","));
        Expect(end);
    }
    --m_depth;
}

void JsonChecker::CheckKey()
{
    SkipBlanks();
    Expect("\"");
    CheckString();
    SkipBlanks();
    Expect(":");
}

// ---- Strings -------------------------------------------------------------------------------------------------------

void JsonChecker::CheckString()
{
    while (!Take("\""))
    {
        if (Take("\\"))
            CheckEscape();
        else
            CheckCharacter();
    }
}

void JsonChecker::CheckCharacter()
{
    std::string_view rest = std::string_view(m_text).substr(m_next);
    // Also met where a quote is missing: the text or the line ends first.
    if (rest.empty() || static_cast<unsigned char>(rest[0]) < ' ')
        Fail("expected '\"'");
    // TakeCodePoint gives U+FFFD for broken bytes, so one that really stands in the text has to be
    // recognised beforehand.
    const bool isReplacement = rest.starts_with("\uFFFD");
    if (TakeCodePoint(rest) == U'\uFFFD' && !isReplacement)
        Fail("expected UTF-8");
    m_next = m_text.size() - rest.size();
}

void JsonChecker::CheckEscape()
{
    if (!Take("u"))
        return ExpectOneOf("\"\\/bfnrt", "an escape");
    for (int i = 0; i < 4; ++i)
        ExpectOneOf(HexadecimalDigits, "four hexadecimal digits");
}

// ---- Numbers -------------------------------------------------------------------------------------------------------

void JsonChecker::CheckNumber()
{
    const std::size_t start = m_next;
    Take("-");
    // No digits may follow a leading 0: in 01 the 1 is left over, and whatever is checked next
    // refuses it.
    if (!Take("0"))
        CheckDigits();
    const std::size_t wholeEnd = m_next;
    if (Take("."))
        CheckDigits();
    if (Take("e") || Take("E"))
    {
        if (!Take("+"))
            Take("-");
        CheckDigits();
    }
    const auto fits = [&](auto number)
    { return std::from_chars(&m_text[start], m_text.data() + m_next, number).ec == std::errc(); };
    // Without a point or an exponent it has to fit a signed 64-bit integer: 9223372036854775807
    // does, 9223372036854775808 doesn't. Others have to fit a double, which 1e999 doesn't.
    if (!(m_next == wholeEnd ? fits(std::int64_t()) : fits(double())))
        Fail("the number is out of range");
}

void JsonChecker::CheckDigits()
{
    ExpectOneOf(Digits, "a digit");
    while (IsNext(Digits))
        ++m_next;
}

// ---- What stands next ----------------------------------------------------------------------------------------------

void JsonChecker::SkipBlanks()
{
    for (;;)
    {
        m_next = std::min(m_text.find_first_not_of(" \t\r\n", m_next), m_text.size());
        if (m_text.compare(m_next, 2, "//") != 0)
            return;
        const std::size_t end = std::min(m_text.find('\n', m_next), m_text.size());
        // As many blanks as the comment had bytes, so positions and line counts stay. The next
        // round skips them.
        std::fill(m_text.begin() + std::ptrdiff_t(m_next), m_text.begin() + std::ptrdiff_t(end), ' ');
    }
}

bool JsonChecker::IsNext(std::string_view characters) const
{
    return m_next < m_text.size() && characters.find(m_text[m_next]) != characters.npos;
}

bool JsonChecker::Take(std::string_view text)
{
    // A rest that is shorter than the text compares as unequal, so m_next doesn't pass the end.
    const bool isNext = m_text.compare(m_next, text.size(), text) == 0;
    m_next += isNext ? text.size() : 0;
    return isNext;
}

void JsonChecker::Expect(std::string_view text)
{
    if (!Take(text))
        Fail(Format("expected '{0}'", text));
}

void JsonChecker::ExpectOneOf(std::string_view characters, std::string_view name)
{
    if (!IsNext(characters))
        Fail(Format("expected {0}", name));
    ++m_next;
}

void JsonChecker::Fail(std::string_view reason) const
{
    const std::string_view before = std::string_view(m_text).substr(0, m_next);
    throw JsonError(Format("line {0}: {1}", std::ranges::count(before, '\n') + 1, reason));
}

} // namespace Engine
