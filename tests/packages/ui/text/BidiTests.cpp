#include "engine/text/Utf16.h"
#include "packages/ui/text/BidiEmbedding.h"
#include "packages/ui/text/BidiLineReordering.h"

#include <random>
#include <regex>

#include <fribidi.h>
#include <gmock/gmock.h>

using namespace UI;
using Engine::BidiType;
using Engine::UnicodeData;
using Localisation::BidiMode;

namespace
{

BidiContext Process(std::u16string_view text, BidiMode mode)
{
    BidiContext context;
    BidiEmbedding().ProcessRTL(text, mode, context);
    return context;
}

std::string Display(std::string_view text, BidiMode mode)
{
    const BidiContext context = Process(Engine::ToUtf16(text), mode);
    std::vector<DisplayedCharacter> order;
    BidiLineReordering::ResolveDisplayOrder(context.m_embeddingLevels, order);
    std::u16string displayed;
    for (const DisplayedCharacter& character : order)
        displayed += context.m_text[character.m_index];
    return Engine::ToUtf8(displayed);
}

class Random
{
public:
    explicit Random(unsigned seed) : m_engine(seed) {}

    std::size_t Below(std::size_t end) { return std::uniform_int_distribution<std::size_t>(0, end - 1)(m_engine); }
    char16_t Of(std::u16string_view set) { return set[Below(set.size())]; }
    std::u16string Word(std::u16string_view letters)
    {
        std::u16string word;
        for (std::size_t length = 1 + Below(6); word.size() < length;)
            word += Of(letters);
        return word;
    }

private:
    std::mt19937 m_engine;
};

std::vector<FriBidiChar> ToFriBidi(std::u16string_view text)
{
    return {text.begin(), text.end()};
}

constexpr std::u16string_view ArabicLetters = u"\u0621\u0622\u0627\u0628\u062A\u062F\u0631\u0633\u0639\u0643\u0644"
                                              u"\u0645\u0647\u0648\u0649\u064A\u067E\u06A9\u06CC\u0640";

} // namespace

TEST(BidiTests, CharactersHaveTheStandardsDirections)
{
    const std::pair<FriBidiCharType, BidiType> types[] = {
        {FRIBIDI_TYPE_LTR, BidiType::L},   {FRIBIDI_TYPE_RTL, BidiType::R},   {FRIBIDI_TYPE_AL, BidiType::AL},
        {FRIBIDI_TYPE_EN, BidiType::EN},   {FRIBIDI_TYPE_ES, BidiType::ES},   {FRIBIDI_TYPE_ET, BidiType::ET},
        {FRIBIDI_TYPE_AN, BidiType::AN},   {FRIBIDI_TYPE_CS, BidiType::CS},   {FRIBIDI_TYPE_NSM, BidiType::NSM},
        {FRIBIDI_TYPE_BN, BidiType::BN},   {FRIBIDI_TYPE_BS, BidiType::B},    {FRIBIDI_TYPE_SS, BidiType::S},
        {FRIBIDI_TYPE_WS, BidiType::WS},   {FRIBIDI_TYPE_ON, BidiType::ON},   {FRIBIDI_TYPE_LRE, BidiType::LRE},
        {FRIBIDI_TYPE_LRO, BidiType::LRO}, {FRIBIDI_TYPE_RLE, BidiType::RLE}, {FRIBIDI_TYPE_RLO, BidiType::RLO},
        {FRIBIDI_TYPE_PDF, BidiType::PDF}, {FRIBIDI_TYPE_LRI, BidiType::LRI}, {FRIBIDI_TYPE_RLI, BidiType::RLI},
        {FRIBIDI_TYPE_FSI, BidiType::FSI}, {FRIBIDI_TYPE_PDI, BidiType::PDI}};
    for (char16_t c = 0; c < 0x20A0; ++c)
    {
        if (c >= 0x07C0 && c < 0x2000)
            continue; // The judge is a few years older, and scripts of these got new letters.
        const auto expected =
            std::ranges::find(types, fribidi_get_bidi_type(c), &std::pair<FriBidiCharType, BidiType>::first);
        ASSERT_NE(expected, std::end(types));
        EXPECT_EQ(UnicodeData::GetBidiType(c), expected->second) << std::hex << int(c);
    }
}

TEST(BidiTests, WordsRunAsTheStandardSays)
{
    Random random(std::random_device{}());
    for (int round = 0; round < 500; ++round)
    {
        std::u16string text;
        for (std::size_t words = 1 + random.Below(8); words > 0; --words)
        {
            std::u16string word = random.Below(3) == 0   ? random.Word(u"abcxyz") + random.Word(u"0123")
                                  : random.Below(2) == 0 ? random.Word(u"\u05D0\u05D1\u05D2\u05E9")
                                                         : random.Word(ArabicLetters);
            if (random.Below(4) == 0)
                word = u"(" + word + u")";
            text += (text.empty() ? u"" : u" ") + word;
        }
        for (const BidiMode mode : {BidiMode::LeftToRight, BidiMode::RightToLeft})
        {
            const std::vector<FriBidiChar> characters = ToFriBidi(text);
            const auto length = FriBidiStrIndex(text.size());
            std::vector<FriBidiCharType> types(text.size());
            std::vector<FriBidiBracketType> brackets(text.size());
            std::vector<FriBidiLevel> levels(text.size());
            fribidi_get_bidi_types(characters.data(), length, types.data());
            fribidi_get_bracket_types(characters.data(), length, types.data(), brackets.data());
            FriBidiParType direction = mode == BidiMode::RightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
            ASSERT_TRUE(
                fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()));
            EXPECT_THAT(Process(text, mode).m_embeddingLevels, testing::ElementsAreArray(levels))
                << Engine::ToUtf8(text);
        }
    }
}

TEST(BidiTests, NumbersBracketsAndSpacesGoWithTheirNeighbours)
{
    struct Case
    {
        const char* m_text;
        BidiMode m_mode;
        const char* m_displayed;
    };
    for (const Case& c :
         {Case{"", BidiMode::RightToLeft, ""},
          Case{"abc \u05D0\u05D1\u05D2", BidiMode::LeftToRight, "abc \u05D2\u05D1\u05D0"},
          Case{"abc \u05D0\u05D1\u05D2", BidiMode::DetectFromText, "\u05D2\u05D1\u05D0 abc"},
          Case{"\u05D0 1,234.5", BidiMode::LeftToRight, "\u05D0 1,234.5"},
          Case{"\u05D0 -20%", BidiMode::RightToLeft, "20%- \u05D0"},
          Case{"a (\u05D0) b", BidiMode::LeftToRight, "a (\u05D0) b"},
          Case{"\u05D0 (\u05D1) b", BidiMode::LeftToRight, "(\u05D1) \u05D0 b"},
          Case{"a b", BidiMode::RightToLeft, "a b"}, Case{"a  b", BidiMode::RightToLeft, "b  a"}})
        EXPECT_EQ(Display(c.m_text, c.m_mode), c.m_displayed) << c.m_text;

    const BidiContext lines = Process(u"a\n\u05D0", BidiMode::DetectFromText);
    EXPECT_EQ(lines.GetParagraphLevel(1), 0);
    EXPECT_EQ(lines.GetParagraphLevel(2), 1);
    EXPECT_EQ(lines.GetParagraphLevel(9), 1);
    EXPECT_EQ(Process(u"", BidiMode::RightToLeft).GetParagraphLevel(0), 0);
}

TEST(BidiTests, OneParagraphRunsAsItsFirstLetter)
{
    BidiContext context;
    BidiEmbedding bidi;
    EXPECT_EQ(bidi.ResolveParagraph(u"1 a \u05D0\n\u05D0", context, true), 0);
    EXPECT_EQ(context.GetParagraphLevel(6), 0);
    EXPECT_EQ(bidi.ResolveParagraph(u"\U0001F44B \u05D0 a", context, true), 1);
    EXPECT_EQ(bidi.ResolveParagraph(u"1 \u0628\u0628 a", context, true), 1);
    EXPECT_EQ(context.m_text, u"1 \uFE91\uFE90 a");
    EXPECT_EQ(context.m_embeddingLevels, (std::vector<std::int8_t>{2, 1, 1, 1, 1, 2}));
    EXPECT_TRUE(BidiEmbedding::CheckForRTLChars(u"a\u05D0"));
    EXPECT_FALSE(BidiEmbedding::CheckForRTLChars(u"a1"));
}

TEST(ShapingTests, ArabicLettersJoinAsTheStandardSays)
{
    Random random(std::random_device{}());
    const std::u16string characters =
        std::u16string(ArabicLetters) + u"\u064B\u0651\u200C\u200D" + u" a\u061F\u060C1\u0660";
    for (int round = 0; round < 1000; ++round)
    {
        const std::u16string text = random.Word(characters) + random.Word(characters);
        if (std::regex_search(Engine::ToUtf8(text), std::regex("\u0644(\u064B|\u0651)(\u0622|\u0627)")))
            continue; // The judge leaves these apart.
        std::vector<FriBidiChar> expected = ToFriBidi(text);
        const auto length = FriBidiStrIndex(text.size());
        std::vector<FriBidiCharType> types(text.size());
        std::vector<FriBidiArabicProp> joining(text.size());
        const std::vector<FriBidiLevel> levels(text.size(), 1);
        fribidi_get_bidi_types(expected.data(), length, types.data());
        fribidi_get_joining_types(expected.data(), length, joining.data());
        fribidi_join_arabic(types.data(), length, levels.data(), joining.data());
        fribidi_shape_arabic(
            FRIBIDI_FLAG_SHAPE_ARAB_PRES | FRIBIDI_FLAG_SHAPE_ARAB_LIGA, levels.data(), length, joining.data(),
            expected.data());
        for (std::size_t i = 0; i + 1 < expected.size(); ++i)
            if (expected[i] == FRIBIDI_CHAR_FILL) // Which it has before a ligature.
                expected[i] = std::exchange(expected[i + 1], UnicodeData::NonChar);
        std::ranges::replace(expected, FriBidiChar(0x0621), FriBidiChar(0xFE80)); // Hamza always looks the same.
        EXPECT_EQ(ToFriBidi(Process(text, BidiMode::RightToLeft).m_text), expected) << Engine::ToUtf8(text);
    }
}

TEST(ShapingTests, LamJoinsAnAlefBehindItsMark)
{
    EXPECT_EQ(Process(u"\u0628\u0644\u064E\u0627", BidiMode::RightToLeft).m_text, u"\uFE91\uFEFC\u064E\uFFFF");
}

TEST(ShapingTests, ThaiMarksMakeRoomForEachOther)
{
    for (const auto& [text, shaped] : std::initializer_list<std::pair<std::u16string, std::u16string>>{
             {u"\u0E01\u0E48", u"\u0E01\uF70A"},             // Down onto a plain consonant.
             {u"\u0E01\u0E34\u0E48", u"\u0E01\u0E34\u0E48"}, // High above a vowel.
             {u"\u0E1B\u0E34\u0E48", u"\u0E1B\uF701\uF713"}, // Beside a tall consonant.
             {u"\u0E1B\u0E48", u"\u0E1B\uF705"},
             {u"\u0E1B\u0E39\u0E48", u"\u0E1B\u0E39\uF705"},
             {u"\u0E0D\u0E38", u"\uF70F\u0E38"}, // The tail goes, or the vowel lower.
             {u"\u0E0E\u0E38", u"\u0E0E\uF718"},
             {u"\u0E19\u0E49\u0E33", u"\u0E19\u0E49\u0E33"}, // The ring of sara am lies below the mark.
             {u"\u0E48\n\u0E48", u"\u0E48\n\u0E48"}})
        EXPECT_EQ(Process(text, BidiMode::LeftToRight).m_text, shaped) << Engine::ToUtf8(text);
    EXPECT_EQ(Process(u"\u0E01\u0E48", BidiMode::Off).m_text, u"\u0E01\u0E48");
}
