#pragma once

#include <span>

namespace UI
{

// Fonts draw a glyph for each character here and don't join letters themselves. So this puts the characters in place
// that stand for a letter's joined shapes, and the ligature of lam and alef. A character that became a part of its
// neighbour leaves UnicodeData::NonChar behind.
class ArabicReformatting
{
public:
    ArabicReformatting() = delete;

    static void Process(std::span<char16_t> paragraph);
};

} // namespace UI
