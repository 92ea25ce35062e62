#pragma once

#include <algorithm>
#include <string>

namespace UI
{

// A text while it is written, with what is selected of it. Positions lie between 16-bit units, from 0 to the text's
// length; those beyond it count as its end.
class EditedText
{
public:
    const std::u16string& Text() const { return m_text; }
    std::size_t Length() const { return m_text.size(); }
    // Keeps the selection as far as there is still text.
    void SetText(std::u16string text);

    // The end that stays and the one that moves. They are the same while nothing is selected: the caret.
    std::size_t Anchor() const { return m_anchor; }
    std::size_t Focus() const { return m_focus; }
    void Select(std::size_t anchor, std::size_t focus);
    void MoveTo(std::size_t position, bool selects) { Select(selects ? m_anchor : position, position); }

    bool HasSelection() const { return m_anchor != m_focus; }
    std::size_t SelectionStart() const { return std::min(m_anchor, m_focus); }
    std::size_t SelectionEnd() const { return std::max(m_anchor, m_focus); }
    std::u16string SelectedText() const;
    std::u16string TextWithoutSelection() const;

    // In place of what is selected.
    void Insert(char16_t character);
    // These tell whether there was anything. The latter two take a character or the rest of a word when nothing is
    // selected, and extend a selection to the word's end.
    bool Erase();
    bool EraseBefore(bool wholeWord);
    bool EraseBehind(bool wholeWord);

    // The neighbouring positions. Two units of one character stay together.
    std::size_t Before(std::size_t position) const;
    std::size_t Behind(std::size_t position) const;
    std::size_t PreviousWordBegin(std::size_t position) const;
    std::size_t NextWordBegin(std::size_t position) const;
    // The word at a position, or the blanks and punctuation between two.
    void SelectWordAt(std::size_t position);

private:
    std::u16string m_text;
    std::size_t m_anchor = 0;
    std::size_t m_focus = 0;
};

} // namespace UI
