#pragma once

#include "packages/ui/text/SmartTextGenerator.h"

namespace UI
{

// Where a caret can stand in a text that was laid out for an input field. Positions lie between the 16-bit units of the
// text as it is written; lengths are pixels around the text's pivot.
class CaretPlaces
{
public:
    using Line = SmartTextGenerator::InputFieldLineData;

    explicit CaretPlaces(const SmartTextGenerator& text) : m_text(text) {}
    // Nothing was laid out, and there is no answer to the other questions.
    bool IsEmpty() const { return m_text.InputFieldLines().empty(); }

    float XOf(std::size_t position) const { return XOfVisible(VisibleAt(position)); }
    const Line& LineOf(std::size_t position) const { return Lines()[LineOfVisible(VisibleAt(position))]; }
    // Whether its paragraph is written from right to left.
    bool IsRTL(std::size_t position) const { return m_text.IsBaseDirectionRTL(position); }

    std::size_t PositionAt(Engine::Vector2 point) const;
    // On the neighbouring lines; beyond them the text's start and end.
    std::size_t Above(std::size_t position) const;
    std::size_t Below(std::size_t position) const;
    std::size_t LineStart(std::size_t position) const { return Characters()[LineOf(position).m_start].m_rawCharIndex; }
    std::size_t LineEnd(std::size_t position) const { return Characters()[LineOf(position).m_end - 1].m_rawCharIndex; }
    // The next one on its line as it is seen, whatever its letters' direction; the same at the line's end.
    std::size_t LeftOf(std::size_t position) const { return Beside(position, -1); }
    std::size_t RightOf(std::size_t position) const { return Beside(position, 1); }

    // A part of the text, as one rectangle for each run of a direction on a line.
    std::vector<Engine::Rect> RectanglesOf(std::size_t start, std::size_t end) const;
    // Of the whole text.
    Engine::Vector2 Size() const;

private:
    using Character = SmartTextGenerator::InputFieldCharData;

    const std::vector<Line>& Lines() const { return m_text.InputFieldLines(); }
    const std::vector<Character>& Characters() const { return m_text.InputFieldVisibleTextOrderedChars(); }
    const Character& Drawn(std::size_t renderIndex) const
    {
        return Characters()[m_text.InputFieldRenderToVisibleTextCharIndices()[renderIndex]];
    }

    std::size_t TextLength() const { return m_text.InputFieldRawToVisibleTextCharIndices().size() - 1; }
    std::size_t VisibleAt(std::size_t position) const;
    std::size_t LineOfVisible(std::size_t visible) const;
    float XOfVisible(std::size_t visible) const;
    std::size_t PositionOnLine(const Line& line, float x) const;
    std::size_t Nearest(const Line& line, float x) const;
    std::size_t Beside(std::size_t position, float direction) const;

    const SmartTextGenerator& m_text;
};

} // namespace UI
