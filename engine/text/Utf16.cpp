/*
 * Converts between UTF-8 and UTF-16 one code point or unit at a time. TakeCodePoint is the decoder
 * behind ToUtf16, Utf16Length and the look back in AppendUtf16Unit; AppendUtf8 is the encoder for
 * the other direction.
 */
#include "engine/text/Utf16.h"

namespace Engine
{

namespace
{

constexpr char32_t Replacement = 0xFFFD;

constexpr bool IsContinuation(char byte)
{
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

} // namespace

std::u16string ToUtf16(std::string_view utf8)
{
    std::u16string text;
    // Enough for any input: no sequence takes more units than it has bytes, as four bytes give two
    // units and a malformed byte gives one.
    text.reserve(utf8.size());
    while (!utf8.empty())
    {
        const char32_t codePoint = TakeCodePoint(utf8);
        if (codePoint < 0x10000)
        {
            text += char16_t(codePoint);
            continue;
        }
        text += HighSurrogate(codePoint);
        text += LowSurrogate(codePoint);
    }
    return text;
}

std::string ToUtf8(std::u16string_view utf16)
{
    std::string text;
    text.reserve(utf16.size());
    for (const char16_t unit : utf16)
        AppendUtf16Unit(text, unit);
    return text;
}

void AppendUtf8(std::string& text, char32_t codePoint)
{
    // U+20AC takes the three-byte form and becomes E2 82 AC.
    if (codePoint < 0x80)
        text += char(codePoint);
    else if (codePoint < 0x800)
        text += {char(0xC0 | codePoint >> 6), char(0x80 | (codePoint & 0x3F))};
    else if (codePoint < 0x10000)
        text += {char(0xE0 | codePoint >> 12), char(0x80 | (codePoint >> 6 & 0x3F)), char(0x80 | (codePoint & 0x3F))};
    else
        text +=
            {char(0xF0 | codePoint >> 18), char(0x80 | (codePoint >> 12 & 0x3F)), char(0x80 | (codePoint >> 6 & 0x3F)),
             char(0x80 | (codePoint & 0x3F))};
}

void AppendUtf16Unit(std::string& text, char16_t unit)
{
    // A high surrogate waits in the text as three bytes until its other half comes. D83D is stored
    // as ED A0 BD; when DE00 follows, those bytes are replaced by the four of U+1F600. A low
    // surrogate without such a predecessor is written by itself.
    if (IsLowSurrogate(unit) && text.size() >= 3)
    {
        std::string_view last = std::string_view(text).substr(text.size() - 3);
        const char32_t high = TakeCodePoint(last);
        if (IsHighSurrogate(high))
        {
            text.resize(text.size() - 3);
            return AppendUtf8(text, JoinSurrogates(high, unit));
        }
    }
    AppendUtf8(text, unit);
}

// Surrogates pass; overlong, cut off and stray bytes give one U+FFFD each.
char32_t TakeCodePoint(std::string_view& text)
{
    struct Form
    {
        unsigned char m_mask;
        unsigned char m_lead;
        char32_t m_least;
    };
    // The index is the number of continuation bytes. The last value is the least code point that
    // needs this length, which exposes overlong forms: C0 80 decodes to 0, below 0x80.
    static constexpr Form Forms[] = {{0x80, 0x00, 0}, {0xE0, 0xC0, 0x80}, {0xF0, 0xE0, 0x800}, {0xF8, 0xF0, 0x10000}};

    const auto lead = static_cast<unsigned char>(text[0]);
    for (std::size_t more = 0; more < std::size(Forms); ++more)
    {
        const Form& form = Forms[more];
        if ((lead & form.m_mask) != form.m_lead)
            continue;
        // Keeps the reads of text[read] below within the text.
        if (text.size() <= more)
            break;
        char32_t codePoint = lead & static_cast<unsigned char>(~form.m_mask);
        std::size_t read = 1;
        for (; read <= more && IsContinuation(text[read]); ++read)
            codePoint = codePoint << 6 | (static_cast<unsigned char>(text[read]) & 0x3F);
        if (read <= more || codePoint < form.m_least || codePoint > 0x10FFFF)
            break;
        text.remove_prefix(more + 1);
        return codePoint;
    }
    // Dropping just one byte lets decoding resume at the very next one, and guarantees that the
    // callers' loops end. C0 80 thus gives two replacements.
    text.remove_prefix(1);
    return Replacement;
}

// Shares its decoder with ToUtf16, so both agree on the length of malformed text as well.
std::size_t Utf16Length(std::string_view utf8)
{
    std::size_t length = 0;
    while (!utf8.empty())
        length += TakeCodePoint(utf8) < 0x10000 ? 1 : 2;
    return length;
}

} // namespace Engine
