#include "engine/application/Application.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/text/Utf16.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/ui/text/CustomStylesList.h"
#include "packages/ui/text/SmartTextGenerator.h"

#include <numeric>
#include <random>

#include <gmock/gmock.h>

using namespace UI;
using namespace std::string_view_literals;
using Engine::TextAnchor;
using Localisation::BidiMode;

namespace
{

// Letters are boxes, half as wide and seven tenths as high as their size; lines are as high as it. 'x' and the
// ellipsis are missing.
class TestFonts : public Engine::FontSource
{
    class Face : public Engine::FontFace
    {
    public:
        float Ascent() const override { return m_boxes->Ascent(); }
        float LineHeight() const override { return m_boxes->LineHeight(); }
        bool HasCharacter(char32_t character) const override { return character != U'x' && character != U'…'; }
        Engine::DrawnGlyph Draw(char32_t character, int size, Engine::FontStyle style) const override
        {
            return m_boxes->Draw(character, size, style);
        }

    private:
        std::unique_ptr<FontFace> m_boxes = FontSource().Open("");
    };

public:
    std::unique_ptr<Engine::FontFace> Open(const std::string& name) const override
    {
        return name == "some" ? std::make_unique<Face>() : FontSource::Open(name);
    }
};

class GeneratorTest : public testing::Test
{
protected:
    GeneratorTest()
    {
        m_settings.m_font = &Engine::Asset::Create<Engine::Font>();
        m_settings.m_fontSize = 20;
        m_settings.m_generationExtents = {100, 1000};
        m_settings.m_cacheForInputField = true;
    }

    void Populate(const std::string& text) { m_generator.Populate(text, m_settings, m_images); }

    // Lines with what ended them, '$' for the text's end.
    std::string Lines(const std::string& text)
    {
        Populate(text);
        const std::u16string units = Engine::ToUtf16(text) + u'$';
        std::u16string lines;
        for (const auto& line : m_generator.InputFieldLines())
        {
            lines += lines.empty() ? u"" : u"|";
            for (std::size_t i = line.m_start; i < line.m_end; ++i)
                lines += units[m_generator.InputFieldVisibleTextOrderedChars()[i].m_rawCharIndex];
        }
        return Engine::ToUtf8(lines);
    }

    // The lower left corners of the letters.
    std::vector<std::pair<float, float>> Letters() const
    {
        std::vector<std::pair<float, float>> places;
        for (std::size_t i = 3; i < m_generator.Verts().size(); i += 4)
            places.emplace_back(m_generator.Verts()[i].m_position.x, m_generator.Verts()[i].m_position.y);
        return places;
    }

    Engine::Application m_application{{.m_fonts = std::make_shared<TestFonts>()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    SmartTextGenerationSettings m_settings;
    AInlineImageSet* m_images = nullptr;
    SmartTextGenerator m_generator;
};

using Places = std::vector<std::pair<float, float>>;

} // namespace

TEST_F(GeneratorTest, LinesBreakWhereWordsDo)
{
    using enum HorizontalWrapMode;
    struct Case
    {
        std::string m_text;
        float m_width; // In letters.
        HorizontalWrapMode m_mode;
        std::string m_lines;
    };
    for (const Case& c :
         {Case{"aa bb", 4, Wrap, "aa |bb$"},
          Case{"aa  bb", 3, Wrap, "aa  |bb$"},
          Case{"a bbb", 3, Wrap, "a |bbb$"},
          Case{"aa\tb<zwsp/>c", 2, Wrap, "aa\t|b>c$"},
          Case{"aaaaa", 3, Wrap, "aaa|aa$"},
          Case{"漢字漢、字", 3, Wrap, "漢字|漢、字$"},
          Case{"漢字漢，字", 3, Wrap, "漢字|漢，字$"},
          Case{"引っぱって、はなそう", 9, Wrap, "引っぱって、|はなそう$"},
          Case{"大きい宝箱を「どうぞ」", 5, Wrap, "大きい|宝箱を|「どうぞ」$"},
          Case{"漢字の<zwsp/>漢字の漢字", 7, Wrap, "漢字の>|漢字の漢字$"}, // Marked phrases stay whole.
          Case{"漢、", 1, Wrap, "漢|、$"},
          Case{"a\r\n\nb\n", 9, Wrap, "a\n|\n|b\n|$"},
          Case{"ab", 0.5F, Wrap, "a|b$"},
          Case{"ab", -1, Wrap, "a|b$"},
          Case{"<b></b>", 3, Wrap, "$"},
          Case{"aa bb\nc", 1, Overflow, "aa bb\n|c$"},
          Case{"abcde\nf", 3, Clip, "abc|f$"},
          Case{"abcde\nf", 3, Ellipsis, "abc|f$"},
          Case{"", -1, Ellipsis, "$"},
          Case{"\nab", -1, Ellipsis, "\n|a$"}})
    {
        m_settings.m_horizontalOverflow = c.m_mode;
        m_settings.m_generationExtents.x = c.m_width * 10;
        EXPECT_EQ(Lines(c.m_text), c.m_lines) << c.m_width;
    }
}

TEST_F(GeneratorTest, WhatTheFontLacksIsLeftOut)
{
    Engine::ObjectFile::Contents font;
    Engine::ObjectFile("font", R"({"asset": {"type": "Engine::Font", "m_faces": ["some"]}})").Load(font);
    m_settings.m_font = dynamic_cast<Engine::Font*>(font.m_asset);
    m_settings.m_bidiMode = BidiMode::RightToLeft;
    EXPECT_EQ(Lines("axb"), "ab$");
    m_settings.m_horizontalOverflow = HorizontalWrapMode::Ellipsis;
    m_settings.m_generationExtents.x = 20;
    EXPECT_EQ(Lines("abc"), "ab$");
}

TEST_F(GeneratorTest, TextsStandWhereTheyShall)
{
    m_settings.m_generationExtents = {100, 100};
    m_settings.m_pivot = {0.5F, 0.5F};
    m_settings.m_lineSpacing = 1.5F;
    const std::pair<TextAnchor, Places> cases[] = {
        {TextAnchor::UpperLeft, {{-50, 34}, {-40, 34}, {-50, 4}}},
        {TextAnchor::MiddleCenter, {{-10, 9}, {0, 9}, {-5, -21}}},
        {TextAnchor::LowerRight, {{30, -16}, {40, -16}, {40, -46}}}};
    for (const auto& [anchor, places] : cases)
    {
        m_settings.m_textAnchor = anchor;
        Populate("ab\nc");
        EXPECT_EQ(Letters(), places) << int(anchor);
    }
    m_generator.GetPreferredWidth("c", m_settings, nullptr);
    EXPECT_EQ(m_generator.ComputedDimension(), (Engine::Vector2{20, 50}));

    // By what is seen: from right to left, too.
    m_settings.m_textAnchor = TextAnchor::UpperRight;
    m_settings.m_bidiMode = BidiMode::RightToLeft;
    Populate("\u05D0\u05D1 c");
    EXPECT_EQ(Letters(), (Places{{10, 34}, {30, 34}, {40, 34}}));
}

TEST_F(GeneratorTest, ATextFitsTheBoxThatItAskedFor)
{
    std::mt19937 random(std::random_device{}());
    for (int round = 0; round < 300; ++round)
    {
        std::string text;
        for (std::size_t length = random() % 40; length > 0; --length)
            text += std::array{"a", "b", " ", "\n", "<s=2>c</s>", "漢"}[random() % 6];
        m_settings.m_lineSpacing = std::array{0.5F, 1.0F, 1.7F}[random() % 3];
        m_settings.m_verticalOverflow = VerticalWrapMode::Overflow;
        m_settings.m_generationExtents = {float(20 + random() % 200), 0};
        const float height = m_generator.GetPreferredHeight(text, m_settings, nullptr);
        Populate(text);
        const std::size_t whole = m_generator.CharacterCount();
        m_settings.m_verticalOverflow = VerticalWrapMode::Truncate;
        m_settings.m_generationExtents.y = height;
        Populate(text);
        EXPECT_EQ(m_generator.CharacterCount(), whole) << text;
        m_settings.m_generationExtents.y = height - 1;
        Populate(text);
        EXPECT_LT(m_generator.CharacterCount(), whole) << text;

        m_settings.m_generationExtents.x = m_generator.GetPreferredWidth(text, m_settings, nullptr);
        m_settings.m_generationExtents.y = 10000;
        Populate(text);
        EXPECT_EQ(m_generator.InputFieldLines().size(), 1U + std::size_t(std::ranges::count(text, '\n'))) << text;
    }
}

TEST_F(GeneratorTest, FindsTheSizeThatFits)
{
    m_settings.m_resizeTextForBestFit = true;
    m_settings.m_resizeTextMinSize = 10;
    m_settings.m_resizeTextMaxSize = 40;
    struct Case
    {
        std::string m_text;
        HorizontalWrapMode m_mode;
        Engine::Vector2 m_box;
        float m_size;
    };
    using enum HorizontalWrapMode;
    for (const Case& c :
         {Case{"a", Wrap, {1000, 1000}, 40}, Case{"aaaa", Wrap, {50, 1000}, 25}, // A word stays whole,
          Case{"漢漢漢漢", Wrap, {50, 1000}, 40}, Case{"スープ", Wrap, {45, 1000}, 30},
          Case{"漢漢漢漢<zwsp/>漢", Wrap, {50, 1000}, 25}, Case{"aaaa", Wrap, {50, 12}, 12},
          Case{"aaaaaaaaaaaaaaaaaaaa", Wrap, {50, 1000}, 10}, Case{"aaaa", Overflow, {25, 1000}, 12},
          Case{"", Overflow, {25, 1000}, 40}})
    {
        m_settings.m_horizontalOverflow = c.m_mode;
        m_settings.m_generationExtents = c.m_box;
        Populate(c.m_text);
        EXPECT_EQ(m_generator.InputFieldLines().at(0).Height(), c.m_size) << c.m_text;
    }
}

TEST_F(GeneratorTest, LeavesNoShortLastLine)
{
    m_settings.m_generationExtents.x = 120;
    m_settings.m_unruntRatio = 0.2F;
    EXPECT_EQ(Lines("aaa aaa aaa a"), "aaa aaa aaa |a$");
    m_settings.m_unruntWordFit = true;
    EXPECT_EQ(Lines("aaa aaa aaa a"), "aaa aaa |aaa a$");
}

TEST_F(GeneratorTest, TagsChangeHowLettersLook)
{
    auto& palette = Engine::Asset::Create<MasterColourList>();
    palette.m_masterColours = {{"title", {0, 1, 0, 1}, false}};
    auto& styles = Engine::Asset::Create<CustomStylesList>();
    styles.m_customStyles = {{"warning", Engine::FontStyle::Normal, 0.5F, "#FF0000"}};
    Core::ConfigManager::Instance().SetConfig(palette);
    Core::ConfigManager::Instance().SetConfig(styles);
    m_settings.m_colour = {1, 2, 3, 100};
    struct Case
    {
        std::string m_text;
        Engine::Colour32 m_colour;
        float m_width;
    };
    for (const Case& c :
         {Case{"a", {1, 2, 3, 100}, 10}, Case{"<s=1.5>a</s>", {1, 2, 3, 100}, 15},
          Case{"<s=2><s=2>a</s></s>", {1, 2, 3, 100}, 20}, Case{"<s=many>a</s>", {1, 2, 3, 100}, 10},
          Case{"<s=nan>a</s>", {1, 2, 3, 100}, 10}, Case{"<c=#0000FF80>a</c>", {0, 0, 255, 128}, 10},
          Case{"<c=title>a</c>", {0, 255, 0, 100}, 10}, Case{"<c=nothing>a</c>", {255, 0, 255, 255}, 10},
          Case{"<cs=warning>a</cs>", {255, 0, 0, 100}, 5}, Case{"<cs=nothing>a</cs>", {255, 0, 255, 100}, 10},
          Case{SmartTextParser::Escape("<"), {1, 2, 3, 100}, 10}})
    {
        Populate(c.m_text);
        ASSERT_EQ(m_generator.Verts().size(), 4U) << c.m_text;
        const std::vector<Engine::Vertex>& corners = m_generator.Verts();
        EXPECT_EQ(corners[0].m_colour, c.m_colour) << c.m_text;
        EXPECT_EQ(corners[1].m_position.x - corners[0].m_position.x, c.m_width) << c.m_text;
    }
    Populate(SmartTextParser::Escape("<b>a</b>"));
    EXPECT_EQ(m_generator.Verts().size(), 8U * 4);
}

TEST_F(GeneratorTest, TagsLeaveTheWritingAsItIs)
{
    m_settings.m_bidiMode = BidiMode::RightToLeft;
    Populate("one two");
    const Places english = Letters();
    Populate("one <b>two</b>");
    EXPECT_EQ(Letters(), english);

    // A joined lam and alef are one letter, also when they aren't of one colour.
    Populate("\u0644<c=red>\u0627</c>");
    EXPECT_EQ(m_generator.Verts().size(), 4U);
}

TEST_F(GeneratorTest, AnyTextIsMappedWhole)
{
    constexpr std::u16string_view Characters =
        u"ab <>/=\n\t\0\u05D0\u0644\u0627\u064B\u200D\u0E01\u0E48漢、()1.\xD83D\xDE00";
    const std::string tags[] = {"<b>", "</b>", "<img=a/>", "<s=0>", "</s>", "<lt/>", "<c=red>", "</c>"};
    std::mt19937 random(std::random_device{}());
    for (int round = 0; round < 2000; ++round)
    {
        std::string text;
        for (std::size_t length = random() % 30; length > 0; --length)
            text += random() % 4 == 0 ? tags[random() % std::size(tags)]
                                      : Engine::ToUtf8(Characters.substr(random() % Characters.size(), 1));
        m_settings.m_bidiMode = BidiMode(random() % 4);
        m_settings.m_horizontalOverflow = HorizontalWrapMode(random() % 4);
        m_settings.m_resizeTextForBestFit = random() % 4 == 0;
        m_settings.m_resizeTextMinSize = 5;
        m_settings.m_resizeTextMaxSize = 30;
        m_settings.m_unruntWordFit = random() % 4 == 0;
        m_settings.m_unruntRatio = 0.3F;
        m_settings.m_generationExtents = {float(random() % 100), 10000};
        Populate(text);

        const auto& visible = m_generator.InputFieldRawToVisibleTextCharIndices();
        EXPECT_EQ(visible.size(), Engine::Utf16Length(text) + 1);
        EXPECT_TRUE(std::ranges::is_sorted(visible));
        EXPECT_LT(visible.back(), m_generator.CharacterCount());
        std::vector<std::size_t> all(m_generator.CharacterCount());
        std::iota(all.begin(), all.end(), 0U);
        EXPECT_TRUE(std::ranges::is_permutation(m_generator.InputFieldRenderToVisibleTextCharIndices(), all)) << text;
    }
}
