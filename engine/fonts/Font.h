#pragma once

#include "engine/events/Event.h"
#include "engine/fonts/FontSource.h"
#include "engine/graphics/Texture.h"
#include "engine/objects/Asset.h"

#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine
{

// A character at one size and style, with its place in the font's texture. Lengths are pixels; the box counts from the
// point on the baseline where the character begins.
struct Glyph
{
    float m_advance = 0;
    float m_minX = 0;
    float m_maxX = 0;
    float m_minY = 0;
    float m_maxY = 0;
    Vector2 m_uvMin; // Lower left.
    Vector2 m_uvMax;
};

// Letters for texts. Characters are drawn into a texture when a text first needs them; it grows, and starts anew when
// it is full:
//
//     font.RequestCharacters(text, size, style);      // so that all of them are there at the same time
//     for (...) font.GetGlyph(character, size, style)
//
// Who only wants to know how large a text is measures it, which takes no room there.
//
// Whoever keeps places in the texture listens to m_textureRebuilt.
class Font : public Asset
{
public:
    // The size that the ascent and the line height are meant for.
    int FontSize() const { return m_fontSize; }
    float Ascent();
    float LineHeight();

    // One that isn't dynamic has its letters at its own size and style only, whatever is asked for.
    bool IsDynamic() const { return m_isDynamic; }

    bool HasCharacter(char32_t character);
    void RequestCharacters(std::u16string_view text, int size, FontStyle style);
    // None for a character that no face has.
    const Glyph* GetGlyph(char32_t character, int size, FontStyle style);

    // The same without a place in the texture.
    std::optional<Glyph> Measure(char32_t character, int size, FontStyle style);

    // White, as clear as the letters are.
    Texture& GetTexture();
    Event<> m_textureRebuilt;
    unsigned TimesRebuilt() const { return m_timesRebuilt; }

    static void Describe(TypeBuilder<Font>& type);

private:
    const std::vector<std::unique_ptr<FontFace>>& Faces();
    const FontFace* FaceOf(char32_t character);
    void FixStyle(int& size, FontStyle& style) const;
    const DrawnGlyph* Draw(char32_t character, int size, FontStyle style);
    Glyph Place(const DrawnGlyph& drawn);
    bool FindRoom(int width, int height, int& left, int& bottom);
    bool Grow();

    // The names of font files. The first one that has a character draws it; the first one of all says how high lines
    // are.
    std::vector<std::string> m_faceNames;
    int m_fontSize = 16;
    bool m_isDynamic = true;
    int m_firstTextureSize = 512; // What grows later holds up a frame.

    std::vector<std::unique_ptr<FontFace>> m_faces;
    std::unordered_map<std::uint64_t, Glyph> m_glyphs;     // By character, size and style.
    std::unordered_map<std::uint64_t, DrawnGlyph> m_drawn; // Those that have no place yet.
    Ref<Texture> m_texture;
    unsigned m_timesRebuilt = 0;
    int m_lastStart = -1;      // The frame in which the largest texture last started anew.
    bool m_isTooSmall = false; // The log tells it once.

    // The texture fills in rows.
    int m_rowLeft = 0;
    int m_rowBottom = 0;
    int m_rowHeight = 0;
};

// Gives the current application another source of fonts than boxes.
void SetFontSource(std::shared_ptr<const FontSource> source);

} // namespace Engine
