#pragma once

#include "engine/unicode/UnicodeData.h"

#include <cstdint>
#include <string>
#include <vector>

namespace UI
{

// A text with the directions of its characters. An odd level is written from right to left. To be used again for the
// next text, so that its memory is.
struct BidiContext
{
    struct Paragraph
    {
        std::size_t m_start;
        std::size_t m_end;
        std::int8_t m_paragraphLevel;
    };

    // Characters as they are shown: joined, and mirrored where they run from right to left. Their places stay.
    std::u16string m_text;
    bool m_isBidi = false; // Otherwise the text is as it came, and has no levels.
    std::vector<std::int8_t> m_embeddingLevels;
    std::vector<Engine::BidiType> m_bidiTypes;
    std::vector<Paragraph> m_paragraphs;

    // That of the last paragraph behind the text.
    std::int8_t GetParagraphLevel(std::size_t characterIndex) const;
};

} // namespace UI
