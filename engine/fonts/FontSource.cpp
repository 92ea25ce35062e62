#include "engine/fonts/FontSource.h"

namespace Engine
{

namespace
{

class BoxFace : public FontFace
{
public:
    float Ascent() const override { return 0.8F; }
    float LineHeight() const override { return 1; }
    bool HasCharacter(char32_t character) const override { return character >= U' '; }
    DrawnGlyph Draw(char32_t character, int size, FontStyle /*style*/) const override
    {
        DrawnGlyph glyph;
        glyph.m_advance = float(size) / 2;
        if (character == U' ')
            return glyph;
        glyph.m_width = size / 2;
        glyph.m_height = size * 7 / 10;
        glyph.m_coverage.assign(std::size_t(glyph.m_width) * std::size_t(glyph.m_height), 255);
        return glyph;
    }
};

} // namespace

std::unique_ptr<FontFace> FontSource::Open(const std::string& /*name*/) const
{
    return std::make_unique<BoxFace>();
}

} // namespace Engine
