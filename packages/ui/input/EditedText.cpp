#include "packages/ui/input/EditedText.h"

#include "engine/text/Utf16.h"
#include "packages/core/text/StringUtils.h"

#include <algorithm>

namespace UI
{

using Core::StringUtils::IndexOf;
using Core::StringUtils::LastIndexOf;

namespace
{

// Blanks, punctuation and control characters.
constexpr struct
{
    char16_t m_first;
    char16_t m_last;
} Separators[] = {{0, '#'},         {'%', '*'},       {',', '/'},       {':', ';'},       {'?', '@'},
                  {'[', ']'},       {'_', '_'},       {'{', '{'},       {'}', '}'},       {0x7F, 0xA1},
                  {0xA7, 0xA7},     {0xAB, 0xAB},     {0xB6, 0xB7},     {0xBB, 0xBB},     {0xBF, 0xBF},
                  {0x37E, 0x37E},   {0x55A, 0x55F},   {0x589, 0x58A},   {0x5BE, 0x5BE},   {0x5F3, 0x5F4},
                  {0x60C, 0x60D},   {0x61B, 0x61B},   {0x61E, 0x61F},   {0x66A, 0x66D},   {0x6D4, 0x6D4},
                  {0x964, 0x965},   {0xE5A, 0xE5B},   {0x1680, 0x1680}, {0x2000, 0x200A}, {0x2010, 0x2029},
                  {0x202F, 0x2043}, {0x2045, 0x2051}, {0x2053, 0x205F}, {0x3000, 0x3003}, {0x3008, 0x3011},
                  {0x3014, 0x301F}, {0x30FB, 0x30FB}, {0xFF01, 0xFF03}, {0xFF05, 0xFF0A}, {0xFF0C, 0xFF0F},
                  {0xFF1A, 0xFF1B}, {0xFF1F, 0xFF20}, {0xFF3B, 0xFF3D}, {0xFF3F, 0xFF3F}, {0xFF5F, 0xFF65}};

bool MatchWordSeparator(char16_t c)
{
    return std::ranges::any_of(Separators, [c](const auto& range) { return c >= range.m_first && c <= range.m_last; });
}

bool MatchNonWordSeparator(char16_t c)
{
    return !MatchWordSeparator(c);
}

} // namespace

// ---- The selection -------------------------------------------------------------------------------------------------

void EditedText::SetText(std::u16string text)
{
    m_text = std::move(text);
    if (m_anchor > Length())
        Select(Length(), Length());
    else
        Select(m_anchor, m_focus);
}

void EditedText::Select(std::size_t anchor, std::size_t focus)
{
    m_anchor = std::min(anchor, Length());
    m_focus = std::min(focus, Length());
}

std::u16string EditedText::SelectedText() const
{
    return m_text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
}

std::u16string EditedText::TextWithoutSelection() const
{
    return m_text.substr(0, SelectionStart()) + m_text.substr(SelectionEnd());
}

// ---- Changes -------------------------------------------------------------------------------------------------------

void EditedText::Insert(char16_t character)
{
    Erase();
    m_text.insert(m_anchor, 1, character);
    MoveTo(m_anchor + 1, false);
}

bool EditedText::Erase()
{
    const std::size_t start = SelectionStart();
    const std::size_t length = SelectionEnd() - start;
    m_text.erase(start, length);
    MoveTo(start, false);
    return length > 0;
}

bool EditedText::EraseBefore(bool wholeWord)
{
    if (wholeWord)
        Select(SelectionEnd(), PreviousWordBegin(SelectionStart()));
    else if (!HasSelection())
        MoveTo(Before(m_focus), true);
    return Erase();
}

bool EditedText::EraseBehind(bool wholeWord)
{
    if (wholeWord)
        Select(SelectionStart(), NextWordBegin(SelectionEnd()));
    else if (!HasSelection())
        MoveTo(Behind(m_focus), true);
    return Erase();
}

// ---- Positions -----------------------------------------------------------------------------------------------------

std::size_t EditedText::Before(std::size_t position) const
{
    if (position > 1 && Engine::IsLowSurrogate(m_text[position - 1]) && Engine::IsHighSurrogate(m_text[position - 2]))
        return position - 2;
    return position > 0 ? position - 1 : 0;
}

std::size_t EditedText::Behind(std::size_t position) const
{
    if (position + 1 < Length() && Engine::IsHighSurrogate(m_text[position]) &&
        Engine::IsLowSurrogate(m_text[position + 1]))
        return position + 2;
    return std::min(position + 1, Length());
}

std::size_t EditedText::PreviousWordBegin(std::size_t position) const
{
    const int lastOfWord = LastIndexOf(m_text, int(position) - 1, MatchNonWordSeparator);
    return lastOfWord < 0 ? 0 : std::size_t(LastIndexOf(m_text, lastOfWord, MatchWordSeparator) + 1);
}

std::size_t EditedText::NextWordBegin(std::size_t position) const
{
    const int separator = IndexOf(m_text, int(position), MatchWordSeparator);
    const int next = separator < 0 ? -1 : IndexOf(m_text, separator + 1, MatchNonWordSeparator);
    return next < 0 ? Length() : std::size_t(next);
}

void EditedText::SelectWordAt(std::size_t position)
{
    if (m_text.empty())
        return;
    const int place = int(std::min(position, Length() - 1));
    const auto other = MatchWordSeparator(m_text[std::size_t(place)]) ? MatchNonWordSeparator : MatchWordSeparator;
    const int end = IndexOf(m_text, place, other);
    Select(std::size_t(LastIndexOf(m_text, place, other) + 1), end < 0 ? Length() : std::size_t(end));
}

} // namespace UI
