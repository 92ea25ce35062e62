#include "engine/diagnostics/Console.h"
#include "engine/graphics/Drawn.h"
#include "engine/text/Utf16.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/ui/text/SmartText.h"
#include "tests/engine/ui/UITest.h"

#include <gmock/gmock.h>

using namespace UI;
using Engine::Asset;
using Engine::Sprite;
using Engine::Texture;

namespace
{

class SmartTextTest : public Engine::UITest
{
protected:
    SmartTextTest() { m_text.SetFontData(&FontData::m_font, &m_font); }

    Engine::Font& m_font = Asset::Create<Engine::Font>();
    SmartText& m_text = AddRect("text", {100, 100, 300, 100}).GetGameObject().AddComponent<SmartText>();
};

const std::vector<Engine::CanvasDraw>& Draws()
{
    return Engine::Drawn::Current().m_canvases.at(0)->Draws();
}

} // namespace

TEST_F(SmartTextTest, PicturesStandAmongLetters)
{
    Texture& texture = Texture::Create(Engine::Image(64, 64));
    auto& images = Asset::Create<InlineImageSet>();
    images.m_inlineImageList = {
        {.m_key = "coin", .m_image = &Sprite::Create(texture, {0, 0, 16, 10}), .m_matchingGlyphHeight = 10},
        {.m_key = "gem", .m_image = &Sprite::Create(texture), .m_inheritColour = true},
        {.m_key = "cup", .m_image = &Sprite::Create(Texture::Create(Engine::Image(8, 8)))}};
    auto& group = Asset::Create<InlineImageSetGroup>();
    group.m_inlineImageSets = {&images};
    m_text.SetImageSet(&group);
    m_text.SetFontData(&FontData::m_fontSize, 20);
    m_text.SetColour({1, 0, 0, 1});
    m_text.SetText("a<img=coin/>b<img=gem/><img=cup/><img=none/>");
    m_application.Step();

    ASSERT_EQ(Draws().size(), 3U); // Letters, and what lies on each texture.
    EXPECT_EQ(Draws()[0].m_texture.Get(), &m_font.GetTexture());
    EXPECT_EQ(Draws()[1].m_texture.Get(), &texture);
    const std::vector<Engine::Vertex>& vertices = Draws()[0].m_mesh->m_vertices;
    ASSERT_EQ(vertices.size(), 5U * 4);
    EXPECT_EQ(vertices[4].m_position.x, 46); // b, behind 16 pixels and 2 of room at twice the size.
    EXPECT_EQ(vertices[10].m_position, (Engine::Vector3{42, 84, 0})); // The coin's lower right corner.
    EXPECT_EQ(vertices[10].m_uv, (Engine::Vector2{0.25F, 0}));
    EXPECT_EQ(vertices[10].m_colour, (Engine::Colour32{255, 255, 255, 255}));
    EXPECT_EQ(vertices[12].m_colour, (Engine::Colour32{255, 0, 0, 255}));

    auto& season = Asset::Create<InlineImageSet>();
    season.m_inlineImageList = {{.m_key = "coin", .m_image = images.m_inlineImageList[2].m_image}};
    group.AddRealtimeInlineImageSet(season);
    m_application.Step();
    EXPECT_NE(Draws()[1].m_texture.Get(), &texture);
    season.m_inlineImageList.clear();
    season.m_onImageSetChanged.Raise();
    m_application.Step();
    EXPECT_EQ(Draws()[1].m_texture.Get(), &texture);
}

TEST_F(SmartTextTest, TheDirectionOfAllTextsNeedsNoLanguages)
{
    m_text.SetBidiSetting(SmartText::BidiSetting::UseGlobalFlag);
    m_text.SetText("1");
    EXPECT_FALSE(m_text.CachedSmartTextGenerator().IsBaseDirectionRTL(0));
    SmartText::SetGlobalBidiMode(Localisation::BidiMode::RightToLeft);
    EXPECT_TRUE(m_text.CachedSmartTextGenerator().IsBaseDirectionRTL(0));
    EXPECT_FALSE(Localisation::LocalisationManager::Exists());
}

TEST_F(SmartTextTest, FontsFollowTheActiveSet)
{
    auto& fonts = Asset::Create<GlobalFontList>();
    auto& defaultFont = Asset::Create<Engine::Font>();
    auto& japanese = Asset::Create<Engine::Font>();
    fonts.m_defaultFonts = {{"Game", &defaultFont}};
    fonts.m_overrideFontSets = {{"japanese", {{"Game", &japanese}}}};
    Core::ConfigManager::Instance().SetConfig(fonts);
    m_text.SetEnabled(false);
    m_text.SetEnabled(true);
    EXPECT_EQ(m_text.ActiveFont(), &m_font);
    m_text.SetFontData(&FontData::m_globalFont, "Game");
    EXPECT_EQ(m_text.ActiveFont(), &defaultFont);
    fonts.SetActiveOverride("japanese");
    EXPECT_EQ(m_text.ActiveFont(), &japanese);
    fonts.SetActiveOverride("klingon");
    fonts.UnsetActiveOverride();
    EXPECT_EQ(m_text.ActiveFont(), &defaultFont);
    m_text.SetFontData(&FontData::m_globalFont, "unknown");
    EXPECT_EQ(m_text.ActiveFont(), &m_font);
}

TEST_F(SmartTextTest, TextsOutliveAFullFontTexture)
{
    m_text.SetText("a");
    m_application.Step();
    auto& other = AddRect("other", {0, 0, 1000, 1000}).GetGameObject().AddComponent<SmartText>();
    other.SetFontData(&FontData::m_font, &m_font);
    other.SetFontData(&FontData::m_fontSize, 200);
    std::string many;
    for (char32_t c = 0x4E00; c < 0x4E60; ++c)
        Engine::AppendUtf8(many, c);
    other.SetText(many);
    m_application.Step(); // Already this frame has to show the letter's new place.
    EXPECT_EQ(Draws()[0].m_mesh->m_vertices[1].m_uv, m_font.GetGlyph(U'a', 14, Engine::FontStyle::Normal)->m_uvMax);
}

TEST_F(SmartTextTest, PreferredSizesAreInTheInterfacesUnits)
{
    m_canvas.SetScale(2, 100);
    m_text.SetFontData(&FontData::m_fontSize, 20);
    m_text.SetText("aaa");
    EXPECT_EQ(m_text.PreferredWidth(), 30);
    EXPECT_EQ(m_text.PreferredHeight(), 20);
    m_text.SetText("");
    EXPECT_EQ(m_text.PreferredWidth(), 0);
    EXPECT_EQ(m_text.PreferredHeight(), 20);
}

TEST_F(SmartTextTest, AHiddenTextFindsItsLettersAgain)
{
    const auto places = [this]
    {
        m_application.Step();
        std::vector<Engine::Vector2> all;
        for (const Engine::Vertex& vertex : Draws().at(0).m_mesh->m_vertices)
            all.push_back(vertex.m_uv);
        return all;
    };
    m_text.SetText("ab");
    const std::vector<Engine::Vector2> before = places();
    m_text.GetGameObject().SetActive(false);
    const unsigned rebuilt = m_font.TimesRebuilt();
    for (int size = 20; m_font.TimesRebuilt() == rebuilt; ++size)
        m_font.RequestCharacters(u"xyz", size, Engine::FontStyle::Normal);
    m_text.GetGameObject().SetActive(true);
    EXPECT_NE(places(), before);
}

// They go on without some of their letters.
TEST_F(SmartTextTest, TextsThatHaveNoRoomTogetherInTheFontsTextureComeToAnEnd)
{
    constexpr int Huge = 1000; // 8 letters fill the largest texture.

    const Engine::ConsoleCapture console;
    char letter = 'a';
    for (const std::size_t length : {1, 1, 1, 1, 1, 1, 1, 1, 1, 5, 5})
    {
        auto& text = AddRect("huge", {0, 0, 300, 100}).GetGameObject().AddComponent<SmartText>();
        text.SetFontData(&FontData::m_font, &m_font);
        text.SetFontData(&FontData::m_fontSize, Huge);
        std::string letters(length, ' ');
        std::ranges::generate(letters, [&letter] { return letter++; });
        text.SetText(letters);
        m_application.Step();
    }
    EXPECT_LT(m_font.TimesRebuilt(), 10U);
    EXPECT_EQ(console.Count(Engine::MessageType::Warning), 1U);
}

TEST_F(SmartTextTest, ATextThatTriesSizesFillsTheTextureWithOne)
{
    m_text.SetFontData(&FontData::m_bestFit, true);
    m_text.SetFontData(&FontData::m_minSize, 10);
    m_text.SetFontData(&FontData::m_maxSize, 400);
    m_text.SetText("abcdefghijklmnopqrstuvwxyz");
    m_application.Step();
    EXPECT_EQ(m_font.TimesRebuilt(), 0U);
}
