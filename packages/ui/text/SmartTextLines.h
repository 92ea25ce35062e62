#pragma once

#include "packages/ui/text/SmartTextReader.h"

namespace UI
{

// A part of a text's characters.
struct SmartTextLine
{
    std::size_t m_begin;
    std::size_t m_end;
    // The character behind them ended the line, and went: a blank, a line feed or the text's end.
    bool m_hasMarker = false;
    float m_width = 0;
    float m_height = 0; // As a font size; the font says how high its lines are for it.
};

// Breaks texts into lines. A letter that is wider than the line has one for itself.
class SmartTextLines
{
public:
    SmartTextLines() = delete;

    // Between words; one that is longer than a line is cut. Chinese and Japanese are broken between phrases: where the
    // text has zero-width blanks, or else where phrases seem to end. False when a word was cut that shouldn't be; a run
    // of Chinese characters may be.
    static bool Wrap(std::span<const CharData> characters, float width, std::vector<SmartTextLine>& lines);
    // Only at line feeds.
    static void Split(std::span<const CharData> characters, std::vector<SmartTextLine>& lines);
    // Leaves out what is wider, with an ellipsis in the place of the first character that went if there is one.
    static void
    Cut(std::span<CharData> characters, float width, const std::optional<CharData>& ellipsis,
        std::vector<SmartTextLine>& lines);

    // One rule for all that fits and measures: the first line has its own height, each further one adds its height
    // times the spacing.
    static float HeightOf(std::span<const SmartTextLine> lines, float lineSpacing);
    static bool Fits(float length, float room);
};

} // namespace UI
