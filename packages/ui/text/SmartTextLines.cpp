#include "packages/ui/text/SmartTextLines.h"

#include <algorithm>

namespace UI
{

namespace
{

// All but Chinese, Japanese and Korean characters that are words by themselves.
bool IsWordSpacingCharacter(char32_t c)
{
    return c < 0x2E80 || (c > 0xABFF && c < 0xF900) || (c > 0xFAFF && c < 0x20000);
}

// Chinese ones; Japanese has its own letters and marks before them.
bool IsIdeograph(char32_t c)
{
    return c >= 0x3400 && !IsWordSpacingCharacter(c);
}

// Full-width marks are as good as those of their own block; brackets that open stay at the beginning of a line.
bool IsCJKPunctuation(char32_t c)
{
    constexpr std::u32string_view FullWidth = U"\uFF01\uFF05\uFF09\uFF0C\uFF0E\uFF1A\uFF1B\uFF1F\uFF3D\uFF5D";
    return (c >= 0x3001 && c <= 0x303F) || FullWidth.find(c) != FullWidth.npos;
}

bool IsHiragana(char32_t c)
{
    return c >= 0x3041 && c <= 0x309F;
}

// Where Chinese and Japanese, which have no blanks, are best broken: behind punctuation, and behind the hiragana with
// which most Japanese phrases end.
bool BeginsPhrase(char32_t last, char32_t next)
{
    constexpr std::u32string_view Opening = U"〈《「『【〔〖〘〚〝";
    constexpr std::u32string_view WithinWords = U"おごきぎちびみり"; // As in お金 and 遊び方.
    if (IsCJKPunctuation(next) && Opening.find(next) == Opening.npos)
        return false;
    if (IsCJKPunctuation(last))
        return Opening.find(last) == Opening.npos;
    return IsHiragana(last) && !IsHiragana(next) && WithinWords.find(last) == WithinWords.npos;
}

SmartTextLine LineFrom(std::size_t begin)
{
    return {begin, begin};
}

// An empty line is as high as what ends it.
SmartTextLine Ended(SmartTextLine line, std::span<const CharData> characters)
{
    line.m_hasMarker = true;
    if (line.m_begin == line.m_end)
        line.m_height = float(characters[line.m_end].m_size);
    return line;
}

void Append(SmartTextLine& line, const CharData& character)
{
    ++line.m_end;
    line.m_width += character.m_glyph.m_advance;
    line.m_height = std::max(line.m_height, float(character.m_size));
}

void RemoveLast(SmartTextLine& line, std::span<const CharData> characters)
{
    line.m_width -= characters[--line.m_end].m_glyph.m_advance;
}

} // namespace

bool SmartTextLines::Fits(float length, float room)
{
    return length <= room + 0.01F; // Sizes went through other units and back.
}

float SmartTextLines::HeightOf(std::span<const SmartTextLine> lines, float lineSpacing)
{
    float height = lines.empty() ? 0 : lines.front().m_height;
    for (std::size_t i = 1; i < lines.size(); ++i)
        height += lines[i].m_height * lineSpacing;
    return height;
}

bool SmartTextLines::Wrap(std::span<const CharData> characters, float width, std::vector<SmartTextLine>& lines)
{
    lines.clear();
    const bool hasMarkedPhrases =
        std::ranges::any_of(characters, [](const CharData& c) { return c.m_code == U'\u200B'; });
    bool areWordsWhole = true;
    SmartTextLine line = LineFrom(0);
    std::optional<SmartTextLine> upToBreak;
    const auto end = [&](const SmartTextLine& ended)
    {
        lines.push_back(ended);
        line = LineFrom(ended.m_end + (ended.m_hasMarker ? 1 : 0));
        upToBreak.reset();
    };

    while (line.m_end < characters.size())
    {
        const CharData& character = characters[line.m_end];
        const bool fits = Fits(line.m_width + character.m_glyph.m_advance, width);
        const bool isFirst = line.m_end == line.m_begin;
        if (!isFirst && !hasMarkedPhrases && BeginsPhrase(characters[line.m_end - 1].m_code, character.m_code))
            upToBreak = line;
        if (character.EndsParagraph() || (!fits && character.IsBreak()))
            end(Ended(line, characters));
        else if (!fits && upToBreak)
            end(*upToBreak);
        else if (!fits && !isFirst)
        {
            const char32_t last = characters[line.m_end - 1].m_code;
            if (IsCJKPunctuation(character.m_code) && !IsWordSpacingCharacter(last) && line.m_end - line.m_begin > 1)
                RemoveLast(line, characters);
            areWordsWhole = areWordsWhole && !hasMarkedPhrases && IsIdeograph(characters[line.m_end - 1].m_code) &&
                            IsIdeograph(characters[line.m_end].m_code);
            end(line);
        }
        else
        {
            areWordsWhole = areWordsWhole && fits;
            if (character.IsBreak())
                upToBreak = Ended(line, characters);
            Append(line, character);
        }
    }
    return areWordsWhole;
}

void SmartTextLines::Split(std::span<const CharData> characters, std::vector<SmartTextLine>& lines)
{
    lines.clear();
    for (SmartTextLine line = LineFrom(0); line.m_end < characters.size();)
    {
        if (characters[line.m_end].EndsParagraph())
        {
            lines.push_back(Ended(line, characters));
            line = LineFrom(line.m_end + 1);
        }
        else
            Append(line, characters[line.m_end]);
    }
}

void SmartTextLines::Cut(
    std::span<CharData> characters, float width, const std::optional<CharData>& ellipsis,
    std::vector<SmartTextLine>& lines)
{
    Split(characters, lines);
    for (SmartTextLine& line : lines)
    {
        if (line.m_begin == line.m_end || Fits(line.m_width, width)) // Nothing can be left out of an empty one.
            continue;
        line.m_hasMarker = &line == &lines.back();
        const float room = width - (ellipsis ? ellipsis->m_glyph.m_advance : 0);
        while (line.m_end > line.m_begin && !Fits(line.m_width, room))
            RemoveLast(line, characters);
        if (ellipsis)
        {
            CharData& first = characters[line.m_end];
            CharData dots = *ellipsis;
            dots.m_charIndex = first.m_charIndex;
            dots.m_level = first.m_level;
            first = dots;
            Append(line, first);
        }
        if (line.m_hasMarker) // The text's end moves up.
            characters[line.m_end] = characters.back();
    }
}

} // namespace UI
