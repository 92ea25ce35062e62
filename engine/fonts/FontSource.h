#pragma once

#include "engine/text/EnumNames.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine
{

enum class FontStyle
{
    Normal,
    Bold,
    Italic,
    BoldAndItalic
};
constexpr auto EnumNames(FontStyle)
{
    return NamesBetween<FontStyle::Normal, FontStyle::BoldAndItalic>();
}

// A character as pixels.
struct DrawnGlyph
{
    float m_advance = 0;
    // From the point on the baseline where the character begins to the picture's lower left corner.
    int m_left = 0;
    int m_bottom = 0;
    int m_width = 0;
    int m_height = 0;
    std::vector<std::uint8_t> m_coverage; // From the bottom row up.
};

// The shapes of one font file.
class FontFace
{
public:
    virtual ~FontFace() = default;

    // For a size of 1: how far it reaches above the baseline, and from one baseline to the next.
    virtual float Ascent() const = 0;
    virtual float LineHeight() const = 0;
    virtual bool HasCharacter(char32_t character) const = 0;
    virtual DrawnGlyph Draw(char32_t character, int size, FontStyle style) const = 0;
};

// Where font files come from. This one has every font, and every character of them is the same box: enough to lay out
// texts where nobody reads them.
class FontSource
{
public:
    virtual ~FontSource() = default;

    // By its family, perhaps with its weight: "Quicksand:bold". None when there is no such font.
    virtual std::unique_ptr<FontFace> Open(const std::string& name) const;
};

} // namespace Engine
