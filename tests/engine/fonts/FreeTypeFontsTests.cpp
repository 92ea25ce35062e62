/*
 * Checks the glyphs that FreeType makes of the game's font: their measures, their pictures in the
 * font's texture, and whether characters of many scripts and currencies exist. The fixture loads
 * the font from the relative folder "content", so the tests must run where that folder is found.
 */
#include "engine/application/Application.h"
#include "engine/fonts/Font.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/scenes/Assets.h"

#include <gtest/gtest.h>

namespace Engine
{

namespace
{

class FreeTypeFontsTest : public testing::Test
{
protected:
    Application m_application{
        {.m_assets = std::make_shared<FolderSource>("content"), .m_fonts = std::make_shared<FreeTypeFonts>()}};
    Context::Scope m_current{m_application.GetContext()};
    // Declared last, so the application's context is already current when the font is loaded.
    Font& m_font = *LoadResource<Font>("Fonts/Game");
};

} // namespace

TEST_F(FreeTypeFontsTest, LettersHaveTheirShapesInTheTexture)
{
    const auto glyph = [&](char32_t character, FontStyle style = FontStyle::Normal)
    { return *m_font.GetGlyph(character, 40, style); };
    // Heights count from the baseline: H stands on it, while p reaches more than 5 below it at
    // size 40.
    EXPECT_NEAR(glyph(U'H').m_minY, 0, 1);
    EXPECT_GT(glyph(U'H').m_maxY, glyph(U'x').m_maxY + 5);
    EXPECT_LT(glyph(U'p').m_minY, -5);
    EXPECT_GT(glyph(U'W').m_advance, glyph(U'i').m_advance * 2);
    EXPECT_GT(
        glyph(U'l', FontStyle::Bold).m_maxX - glyph(U'l', FontStyle::Bold).m_minX,
        glyph(U'l').m_maxX - glyph(U'l').m_minX);
    EXPECT_EQ(glyph(U' ').m_maxX, 0);

    // An O is opaque at its sides and clear in the middle.
    const Glyph round = glyph(U'O');
    // Takes x and y as shares of the glyph's rectangle, 0 to 1, and finds the matching place in
    // the texture shared by the glyphs.
    const auto opacity = [&](float x, float y)
    {
        const Vector2 uv{Lerp(round.m_uvMin.x, round.m_uvMax.x, x), Lerp(round.m_uvMin.y, round.m_uvMax.y, y)};
        return m_font.GetTexture().Pixels()->Sample(uv).a;
    };
    EXPECT_GT(opacity(0.1F, 0.5F), 0.9F);
    EXPECT_GT(opacity(0.5F, 0.93F), 0.9F);
    EXPECT_LT(opacity(0.5F, 0.5F), 0.1F);
}

TEST_F(FreeTypeFontsTest, TheGamesFontHasTheLettersOfAllLanguagesAndCurrencies)
{
    for (const char32_t character :
         {U'é',  U'ğ',  U'ő',      U'Ж',      U'Ы',      U'Ω',      U'ά',      U'ש',      U'ạ', U'…',
          U'漢', U'か', U'한',     U'\uFE8D', U'\uFEFB', U'\uFEFC', U'\uFEDF', U'\uFEE0', // Arabic, as it joins.
          U'ก',  U'ี',   U'\uF700', U'\uF70A', U'\uF70F', U'\uF713', U'\uF71A', // Thai, with shifted and lowered marks.
          U'€',  U'₹',  U'₾',    U'֏',      U'৳',      U'៛'})                // Of prices.
        EXPECT_TRUE(m_font.HasCharacter(character)) << std::hex << std::uint32_t(character);
    EXPECT_FALSE(m_font.HasCharacter(U'\uFFFF'));
    // An unknown font gives null, not an exception.
    EXPECT_EQ(FreeTypeFonts().Open("No such font"), nullptr);
}

} // namespace Engine
