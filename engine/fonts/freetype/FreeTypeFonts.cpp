#include "engine/fonts/freetype/FreeTypeFonts.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Engine
{

namespace
{

template<auto Delete>
struct Deleter
{
    template<class T>
    void operator()(T* object) const
    {
        Delete(object);
    }
};
using Pattern = std::unique_ptr<FcPattern, Deleter<FcPatternDestroy>>;
using Library = std::unique_ptr<FT_LibraryRec_, Deleter<FT_Done_FreeType>>;
using Face = std::unique_ptr<FT_FaceRec_, Deleter<FT_Done_Face>>;

// Fonts measure in 64ths of a pixel.
constexpr int One = 64;

// Chinese, Japanese and Korean, whose strokes lie close together.
constexpr bool IsDense(char32_t character)
{
    return character >= 0x2E80 && character < 0xD800;
}

class FreeTypeFace : public FontFace
{
public:
    FreeTypeFace(Library library, Face face) : m_library(std::move(library)), m_face(std::move(face)) {}

    float Ascent() const override { return InEms(m_face->ascender); }
    float LineHeight() const override { return InEms(m_face->height); }
    bool HasCharacter(char32_t character) const override { return FT_Get_Char_Index(m_face.get(), character) != 0; }

    DrawnGlyph Draw(char32_t character, int size, FontStyle style) const override
    {
        DrawnGlyph glyph;
        FT_Set_Pixel_Sizes(m_face.get(), 0, FT_UInt(size));
        if (FT_Load_Char(m_face.get(), character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0)
            return glyph;
        FT_GlyphSlot slot = m_face->glyph;
        glyph.m_advance = float((slot->advance.x + One / 2) / One);
        ApplyStyle(slot->outline, character, size, style);
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
            return glyph;

        const FT_Bitmap& bitmap = slot->bitmap;
        glyph.m_width = int(bitmap.width);
        glyph.m_height = int(bitmap.rows);
        glyph.m_left = slot->bitmap_left;
        glyph.m_bottom = slot->bitmap_top - glyph.m_height;
        glyph.m_coverage.reserve(std::size_t(glyph.m_width) * std::size_t(glyph.m_height));
        for (int row = glyph.m_height - 1; row >= 0; --row)
        {
            const std::uint8_t* start = bitmap.buffer + row * bitmap.pitch;
            glyph.m_coverage.insert(glyph.m_coverage.end(), start, start + bitmap.width);
        }
        return glyph;
    }

private:
    float InEms(int units) const { return float(units) / float(m_face->units_per_EM); }

    // For faces that have no bold or italic letters of their own.
    static void ApplyStyle(FT_Outline& outline, char32_t character, int size, FontStyle style)
    {
        if (int(style) & int(FontStyle::Bold)) // Dense letters would fill up.
            FT_Outline_Embolden(&outline, size * One / (IsDense(character) ? 72 : 24));
        if (int(style) & int(FontStyle::Italic))
        {
            const FT_Matrix slant{0x10000, 0x3300, 0, 0x10000};
            FT_Outline_Transform(&outline, &slant);
        }
    }

    Library m_library;
    Face m_face;
};

std::string TextOf(const FcPattern* pattern, const char* what)
{
    FcChar8* text = nullptr;
    return FcPatternGetString(pattern, what, 0, &text) == FcResultMatch ? reinterpret_cast<const char*>(text) : "";
}

} // namespace

FreeTypeFonts::FreeTypeFonts()
    : m_installed(FcInitLoadConfigAndFonts(), [](FcConfig* config) { FcConfigDestroy(config); })
{
}

std::unique_ptr<FontFace> FreeTypeFonts::Open(const std::string& name) const
{
    const Pattern wanted(FcNameParse(reinterpret_cast<const FcChar8*>(name.c_str())));
    if (!wanted)
        return nullptr;
    const std::string family = TextOf(wanted.get(), FC_FAMILY);
    auto* installed = static_cast<FcConfig*>(m_installed.get());
    FcConfigSubstitute(installed, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result{};
    const Pattern found(FcFontMatch(installed, wanted.get(), &result));
    // A missing font is replaced by the one most like it, which may lack what this one is needed for.
    if (!found || TextOf(found.get(), FC_FAMILY) != family)
        return nullptr;

    int index = 0;
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library) != 0)
        return nullptr;
    Library ownedLibrary(library);
    FT_Face face = nullptr;
    if (FT_New_Face(library, TextOf(found.get(), FC_FILE).c_str(), index, &face) != 0)
        return nullptr;
    return std::make_unique<FreeTypeFace>(std::move(ownedLibrary), Face(face));
}

} // namespace Engine
