/*
 * Checks where the letters of a text land, their colour and their place in the font texture, and
 * how colours are read from strings. The text tests read the vertices of the first draw after a
 * step: four for a letter, the lower left corner first and the upper right one third.
 */
#include "engine/graphics/Drawn.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/text/HtmlColour.h"
#include "engine/ui/graphics/UIText.h"
#include "tests/engine/ui/UITest.h"

namespace Engine
{

namespace
{

// Letters are boxes, half as wide and seven tenths as high as their size; lines are as high as it.
Font& MakeFont()
{
    return Asset::Create<Font>();
}

const std::vector<Vertex>& Vertices()
{
    return Drawn::Current().m_canvases.at(0)->Draws().at(0).m_mesh->m_vertices;
}

} // namespace

TEST_F(UITest, TextsBreakBetweenWordsAndStandWhereTheyShall)
{
    UIText& text = AddRect("text", {100, 100, 100, 100}).GetGameObject().AddComponent<UIText>();
    text.SetFont(&MakeFont());
    text.SetFontSize(20);
    struct Case
    {
        const char* m_text;
        TextAnchor m_anchor;
        std::vector<Vector2> m_letters; // The lower left corner of each, from the rectangle's.
    };
    // At size 20 a letter is 10 wide and stands 4 above the lower edge of its line, so the first
    // line gives 100 - 20 + 4 = 84. Blanks make no vertices, and the one at a break doesn't count
    // for the alignment. The unknown tag in the last case is shown as three letters.
    for (const Case& c :
         {Case{"a b", TextAnchor::UpperLeft, {{0, 84}, {20, 84}}},
          Case{
              "aaaaa bbbbbb",
              TextAnchor::LowerRight,
              {{50, 24}, {60, 24}, {70, 24}, {80, 24}, {90, 24}, {40, 4}, {50, 4}, {60, 4}, {70, 4}, {80, 4}, {90, 4}}},
          Case{"a\n\nb", TextAnchor::MiddleCenter, {{45, 64}, {45, 24}}},
          // Cut where it is too long, and left out below the edge.
          Case{
              "aaaaaaaaaaab",
              TextAnchor::UpperRight,
              {{0, 84},
               {10, 84},
               {20, 84},
               {30, 84},
               {40, 84},
               {50, 84},
               {60, 84},
               {70, 84},
               {80, 84},
               {90, 84},
               {80, 64},
               {90, 64}}},
          Case{"1\n2\n3\n4\n5\n6\n7", TextAnchor::UpperLeft, {{0, 84}, {0, 64}, {0, 44}, {0, 24}, {0, 4}}},
          Case{"<size=40>A</size><x>", TextAnchor::UpperLeft, {{0, 68}, {20, 68}, {30, 68}, {40, 68}}}})
    {
        text.SetText(c.m_text);
        text.SetAlignment(c.m_anchor);
        m_application.Step();
        std::vector<Vector2> letters;
        for (std::size_t i = 0; i < Vertices().size(); i += 4)
            letters.push_back({Vertices()[i].m_position.x, Vertices()[i].m_position.y});
        EXPECT_EQ(letters, c.m_letters) << c.m_text;
    }
    text.SetText("aa bbb");
    EXPECT_EQ(text.PreferredWidth(), 60);
    EXPECT_EQ(text.PreferredHeight(), 20);

    text.SetText("<color=#05F>[</color>");
    m_application.Step();
    EXPECT_EQ(Vertices()[0].m_colour, (Colour32{0, 0x55, 0xFF, 255}));

    // Letters are drawn at the size that the screen shows them in.
    m_canvas.SetScale(2, 100);
    // With the canvas scaled by 2 the letter stays 14 high in the text's space but takes 28 pixels
    // of the texture, which is 512 high here.
    m_application.Step();
    EXPECT_EQ(Vertices()[2].m_position.y - Vertices()[0].m_position.y, 14);
    EXPECT_NEAR((Vertices()[2].m_uv.y - Vertices()[0].m_uv.y) * 512, 28, 0.01F);
}

TEST_F(UITest, TextsOutliveAFullFontTexture)
{
    Font& font = MakeFont();
    UIText& text = AddRect("text", {0, 0, 500, 500}).GetGameObject().AddComponent<UIText>();
    text.SetFont(&font);
    text.SetText("a");
    m_application.Step();
    // A copy, since the vertices change in the steps below.
    const Vector2 before = Vertices()[2].m_uv;
    std::u16string many;
    for (char16_t c = 0x4E00; c < 0x4E80; ++c)
        many += c;
    // 128 large characters crowd the texture, so the small letter gets another place in it. The
    // text itself wasn't changed and still has to show the new place. The 14 below must be the
    // size that the text has without SetFontSize.
    font.RequestCharacters(many, 200, FontStyle::Normal);
    m_application.Step();
    const Glyph& glyph = *font.GetGlyph(U'a', 14, FontStyle::Normal);
    EXPECT_NE(Vertices()[2].m_uv, before);
    EXPECT_EQ(Vertices()[2].m_uv, glyph.m_uvMax);
}

TEST(HtmlColourTests, ColoursAreReadAsWebPagesWriteThem)
{
    // The short forms double their digits, so 8 becomes 0x88, and a fourth digit or pair is the
    // alpha.
    EXPECT_EQ(ParseHtmlColour("#F80"), (Colour{1, 0x88 / 255.0F, 0, 1}));
    EXPECT_EQ(ParseHtmlColour("#f808"), (Colour{1, 0x88 / 255.0F, 0, 0x88 / 255.0F}));
    EXPECT_EQ(ParseHtmlColour("#FF000080"), (Colour{1, 0, 0, 128 / 255.0F}));
    EXPECT_EQ(ParseHtmlColour("Navy"), (Colour{0, 0, 128 / 255.0F, 1}));
    // Wrong counts of digits, digits that aren't hexadecimal, a sign, which a number parser might
    // accept, an unknown name and a leading blank.
    for (const char* text : {"", "#", "#12", "#12345", "#1234567890", "#GGG", "#-12", "nothing", " red"})
        EXPECT_FALSE(ParseHtmlColour(text)) << text;
}

} // namespace Engine
