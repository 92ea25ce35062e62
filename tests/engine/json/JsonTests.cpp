/*
 * Tests the JSON reader, checker, writer and value type in two ways: random documents and numbers
 * are compared with nlohmann-json and double-conversion, and tables pin down single cases. Two
 * ways of reading are told apart throughout. JSON::Deserialise is lenient and turns most of what
 * it cannot read into null, while JSON::Parse is strict and throws a JsonError that names the
 * line. The random tests share the RandomJson fixture, which makes documents and then damages
 * them.
 */
#include "engine/json/JSON.h"
#include "engine/random/Random.h"
#include "engine/time/DateTime.h"
#include "tests/fuzz/JsonRoundTrip.h"

#include <bit>
#include <random>

#include <double-conversion/double-conversion.h>
#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using namespace Engine;
using namespace std::string_literals;
using testing::Optional;

namespace
{

enum class Fruit
{
    Apple
};
// The writer test expects a Fruit to be written as this text.
std::string ToText(Fruit)
{
    return "Apple";
}

constexpr JsonStyle Formatted{.m_applyFormatting = true};
constexpr JsonStyle Unescaped{.m_disableCharacterReEncoding = true};

// Random valid documents, and broken ones made of them. The seed is shown with a failure.
class RandomJson : public testing::Test
{
protected:
    // Draws a value of a random kind. At depth 0 the draw is from 0 to 5, which leaves out lists
    // and objects and so ends the recursion; Value(4) nests at most four containers.
    nlohmann::ordered_json Value(int depth)
    {
        switch (m_random.Range(0, depth > 0 ? 8 : 6))
        {
        case 0:
            return nullptr;
        case 1:
            return m_random.Range(0, 2) == 0;
        case 2:
            return m_random.Range(-1000, 1000);
        case 3:
            // Widened before the shift, so that the first draw fills the upper half and numbers
            // from the whole signed range occur.
            return std::int64_t(std::uint64_t(m_random.Next()) << 32 | m_random.Next());
        case 4:
            // A multiple of 1/64 plus 0.001 is never whole: 96 gives 1.501. A whole double such as
            // 3.0 would be written as 3 and come back as an integer, and the comparison of texts
            // would fail.
            return m_random.Range(-1000, 1000) / 64.0 + 1e-3;
        case 5:
            return Text();
        case 6:
        {
            auto list = nlohmann::ordered_json::array();
            for (int i = m_random.Range(0, 6); i > 0; --i)
                list.push_back(Value(depth - 1));
            return list;
        }
        default:
        {
            auto object = nlohmann::ordered_json::object();
            // A key drawn twice overwrites its earlier value, so the object may have fewer members
            // than rounds but holds no duplicates.
            for (int i = m_random.Range(0, 24); i > 0; --i)
                object[Text()] = Value(depth - 1);
            return object;
        }
        }
    }

    std::string Text()
    {
        // The suffix s keeps the null character, which a plain literal would lose as its end. Each
        // piece is a whole character, so any sequence of them is valid UTF-8.
        static const std::string s_characters[] = {"a",   "B", " ", "/", "\"", "\\",   "\n",     "\t",
                                                   "\0"s, "é", "ł", "€", "た", "\x7F", "\uFFFF", "\U0001F600"};
        std::string text;
        for (int i = m_random.Range(0, 12); i > 0; --i)
            text += s_characters[m_random.Range(0, int(std::size(s_characters)))];
        return text;
    }

    // With up to five wrong characters.
    std::string BrokenDocument(std::string_view tokens)
    {
        std::string text = Value(3).dump();
        // Draws from 0 to 5 replacements, so some documents stay sound. The text is not empty, as
        // even the shortest value has a character, and its length does not change.
        for (int i = m_random.Range(0, 6); i > 0; --i)
            text[std::size_t(m_random.Range(0, int(text.size())))] =
                tokens[std::size_t(m_random.Range(0, int(tokens.size())))];
        return text;
    }

    // Must stand before m_trace and m_random, which are initialised from it in the order of
    // declaration. Put the number shown with a failure here to repeat that run.
    std::uint64_t m_seed = std::random_device()();
    testing::ScopedTrace m_trace{__FILE__, __LINE__, m_seed};
    Random m_random{m_seed};
};

} // namespace

TEST_F(RandomJson, AgreesWithAnotherLibraryOnValidDocuments)
{
    for (int round = 0; round < 300; ++round)
    {
        const nlohmann::ordered_json expected = Value(4);
        // Indentation is drawn from -1, all on one line, to 2, and a second draw decides whether
        // characters beyond ASCII are escaped. The reader thus meets both spellings.
        const JsonValue value = JSON::Deserialise(expected.dump(m_random.Range(-1, 3), ' ', m_random.Range(0, 2) == 0));
        for (const JsonStyle& style : {JsonStyle(), Formatted, Unescaped})
        {
            const auto actual = nlohmann::ordered_json::parse(JSON::Serialise(value, style));
            ASSERT_EQ(actual, expected);
            // The texts also tell 1 from 1.0, which nlohmann's comparison takes as equal.
            ASSERT_EQ(actual.dump(), expected.dump()); // The order of members too.
        }
    }
}

TEST_F(RandomJson, SurvivesBrokenDocuments)
{
    // The tokens mix structural characters, parts of numbers and escapes, and bytes that break
    // UTF-8.
    for (int round = 0; round < 3000; ++round)
        CheckJsonRoundTrip(BrokenDocument("{}[]:,\"\\u-.0e+\x80\xC3\xED\xF0\xFF tn"));
}

TEST_F(RandomJson, ParsesSoundDocumentsOnly)
{
    // Counts the sound documents, because the test would prove little if nearly all were broken.
    // More than a tenth of the 3000 is asked for below.
    int soundCount = 0;
    for (int round = 0; round < 3000; ++round)
    {
        const std::string text = BrokenDocument("{}[]:,\"\\-.0+\x80\xC3 tn\n/");
        // The second argument allows comments, which JSON::Parse takes too and which can arise
        // from the slash among the tokens.
        const bool isSound = nlohmann::json::accept(text, true);
        soundCount += isSound;
        try
        {
            const JsonValue value = JSON::Parse(text);
            ASSERT_TRUE(isSound) << text;
            // The other library's dump drops comments and spacing, so the strict reading is
            // compared with a lenient one of plain text.
            ASSERT_EQ(value, JSON::Deserialise(nlohmann::ordered_json::parse(text, nullptr, true, true).dump()));
        }
        catch (const JsonError& error)
        {
            // The one excuse for refusing a sound document is a number out of range: nlohmann
            // reads an integer that is too large as a double, whereas Parse refuses it.
            ASSERT_TRUE(!isSound || std::string(error.what()).ends_with("out of range")) << error.what() << "\n"
                                                                                         << text;
        }
    }
    EXPECT_GT(soundCount, 300);
}

TEST_F(RandomJson, WritesTheShortestNumberThatReadsBack)
{
    using Converter = double_conversion::DoubleToStringConverter;
    // Describes the expected format: plain digits for decimal exponents from -4 to 14 and an
    // exponent outside that. So 1e14 has all its digits, 1e15 becomes 1E+15 and 0.000015 becomes
    // 1.5E-5. Negative zero loses its sign.
    const Converter converter(
        Converter::EMIT_POSITIVE_EXPONENT_SIGN | Converter::UNIQUE_ZERO, nullptr, nullptr, 'E', -4, 15, 0, 0);
    const auto check = [&](double number)
    {
        // Random bits may form a NaN or an infinity, for which the converter was given no symbols.
        if (!std::isfinite(number))
            return;
        char buffer[64];
        double_conversion::StringBuilder expected(buffer, sizeof buffer);
        converter.ToShortest(number, &expected);
        const std::string text = JSON::Serialise(number);
        ASSERT_EQ(text, expected.Finalize());
        // Holds for negative zero as well: it is written as 0, and the two zeros compare equal.
        ASSERT_EQ(JSON::Deserialise(text).As<double>(), number) << text;
    };
    for (int i = 0; i < 20'000; ++i)
    {
        // Three sorts of numbers: any bit pattern, which covers all magnitudes; integers divided
        // by a power of ten, such as 12345 / 100 = 123.45, which have short decimal forms; and
        // direct neighbours of powers of ten, where digits and format are easily wrong by one
        // step.
        const auto bits = std::uint64_t(m_random.Next()) << 32 | m_random.Next();
        check(std::bit_cast<double>(bits));
        check(double(std::int64_t(bits) >> m_random.Range(0, 64)) / std::pow(10, m_random.Range(0, 20)));
        check(std::nextafter(std::pow(10, m_random.Range(-6, 18)), m_random.Range(-1.0F, 1.0F)));
    }
}

TEST(JsonReader, ForgivesMuchAndReadsTheRestAsNull)
{
    const JsonValue null = nullptr;
    // Shows how far the leniency goes. Commas may be missing or doubled, text after the first
    // value is ignored, and a repeated key takes the later value. An integer beyond the range
    // wraps, so 2^63 reads as the lowest one, and a lone minus is 0. A word that cannot be read
    // makes its whole list or object null and also ends the one around it: [[x], 1] becomes a list
    // holding just null.
    const std::pair<std::string, JsonValue> cases[] = {
        {" true", true},
        {"-7", -7},
        {"1.5", 1.5},
        {"[1, 2, 3]", JsonList{1, 2, 3}},
        {"[1 2 3]", JsonList{1, 2, 3}},
        {"[,1,,2,]", JsonList{1, 2}},
        {R"({"a":1 "b":2} rest)", JsonDictionary{{"a", 1}, {"b", 2}}},
        {R"({"k":1,"j":0,"k":2})", JsonDictionary{{"k", 2}, {"j", 0}}},
        {"[2, 2.0, -0.5, -.5, 1.5e3]", JsonList{2, 2.0, -0.5, -0.5, 1500.0}},
        {"[1e5, 1E+15, 25e-1]", JsonList{1e5, 1e15, 2.5}},
        {"[9223372036854775808, -]", JsonList{std::numeric_limits<std::int64_t>::min(), 0}},
        {"1.5x", 1.5},
        {"[1.5x]", null},
        {"[1ex]", null},
        {"[1:2]", JsonList{1, null, 2}},
        {"[}]", JsonList{null}},
        {"[[x]]", JsonList{null}},
        {"[[x], 1]", JsonList{null}},
        {R"({"a":[x]})", null},
        {R"({"a":1,)", null},
        {R"({"a" 1})", null},
        {R"({a"b":1})", null},
        {R"({1":2})", JsonDictionary{{"1", 2}}},
        {"[-.]", null},
        {"[[-x.5], 1]", null},
        {"True", null},
        {"NaN", null},
        {"\xEF\xBB\xBF[]", null},
        {" ", null},
        {R"("open)", "open"},
        {R"("a\q\/\b\u00e9")", "a/\bé"},
        {R"("\ud83d\ude00")", "\U0001F600"},
        {R"("\ud83dx")", "\xED\xA0\xBDx"},
        {"\"\x80|\xC3\"|\xE2\x82", "\u0080|\u00E2|"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(JSON::Deserialise(text), expected) << text << " read as " << JSON::Serialise(JSON::Deserialise(text));

    for (const char* text : {R"("\u12")", R"("\u12g4")", R"("\u-123")"})
        EXPECT_THROW(JSON::Deserialise(text), FormatError) << text;
}

TEST(JsonChecker, TakesCommentsAndNamesTheLineOfAFault)
{
    // The byte order mark is skipped, unlike in Deserialise. The quote inside a comment opens no
    // string, the slashes inside a string open no comment, and the last comment may end with the
    // text.
    EXPECT_EQ(JSON::Parse("\xEF\xBB\xBF// One\n[1, // \"two\n\"//\"]//"), (JsonList{1, "//"}));

    const std::pair<std::string, std::string> cases[] = {
        {"", "line 1: expected a value"},
        {"[1,\n]", "line 2: expected a value"},
        {"{\"a\": 1\n\n\"b\": 2}", "line 3: expected '}'"},
        {"{} {}", "line 1: expected the end"},
        {"\"\xE9\"", "line 1: expected UTF-8"},
        {"9223372036854775808", "line 1: the number is out of range"},
        {std::string(1'000'000, '['), "line 1: nested too deeply"},
    };
    for (const auto& [text, fault] : cases)
    {
        try
        {
            JSON::Parse(text);
            ADD_FAILURE() << fault;
        }
        catch (const JsonError& error)
        {
            EXPECT_EQ(error.what(), fault);
        }
    }
}

TEST(JsonReader, BoundsDepthAndTime)
{
    const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    // 512 levels are the most that can be read; one more gives null. A million open brackets must
    // end the same way and not exhaust the stack.
    EXPECT_EQ(JSON::Serialise(JSON::Deserialise(nested(512))), nested(512));
    EXPECT_TRUE(JSON::Deserialise(nested(513)).IsNull());
    EXPECT_TRUE(JSON::Deserialise(std::string(1'000'000, '[')).IsNull());

    // One word of very many numbers.
    std::string numbers = "[";
    // A minus begins a new number: "1-1-" reads as 1, -1 and a lone minus, which is three values
    // for two rounds, hence 500,001 below. Searching the rest of the word anew for each number
    // would take quadratic time.
    for (int i = 0; i < 500'000; ++i)
        numbers += "1-";
    EXPECT_EQ(JSON::Deserialise(numbers + "]").As<JsonList>()->size(), 500'001U);
}

TEST(JsonWriter, WritesEachKindOfValue)
{
    // Whole doubles are written without a point, and what JSON has no number for becomes null. A
    // float gets the shortest digits for a float, so 0.1F is not written with the extra digits of
    // its double. By default the text is pure ASCII, with a surrogate pair for characters beyond
    // U+FFFF.
    const std::pair<JsonValue, std::string> cases[] = {
        {nullptr, "null"},
        {'c', R"("c")"},
        {u'é', R"("\u00e9")"},
        {3.0, "3"},
        {-0.0, "0"},
        {0.1F, "0.1"},
        {33554432.0F, "33554432"},
        {1e15, "1E+15"},
        {0.000015, "1.5E-5"},
        {std::numeric_limits<double>::quiet_NaN(), "null"},
        {-std::numeric_limits<float>::infinity(), "null"},
        {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
        {Fruit::Apple, R"("Apple")"},
        {DateTime(), R"("01/01/0001 00:00:00")"},
        {std::vector<std::string>{"a", "b"}, R"(["a","b"])"},
        {std::map<int, bool>{{2, true}, {1, false}}, R"({"1":false,"2":true})"},
        {"a\"\\\t\x7F/é\x01\U0001F600", R"("a\"\\\t\u007f/\u00e9\u0001\ud83d\ude00")"},
        {"end\xED\xA0\xBD", R"("end")"},
    };
    for (const auto& [value, text] : cases)
        EXPECT_EQ(JSON::Serialise(value), text);

    // This style leaves é, \x7F and the emoji as they are but still escapes quotes and control
    // characters.
    EXPECT_EQ(JSON::Serialise("a\"\x7F/é\x01\U0001F600", Unescaped), "\"a\\\"\x7F/é\\u0001\U0001F600\"");
    // Half of a surrogate pair followed by another character throws, whereas at the very end of a
    // text it is dropped, as in the table above.
    EXPECT_THROW(JSON::Serialise("\xED\xA0\xBDx"), std::invalid_argument);
}

TEST(JsonWriter, FormatsWithTabsAndListsOnLinesOfTheirOwn)
{
    const JsonDictionary value = {{"a", JsonList{1, 2}}, {"b", JsonDictionary()}};
    // A list opens on a line of its own, even after a key or at the very beginning, while an
    // object opens where it stands. An empty object still has a blank line inside.
    EXPECT_EQ(JSON::Serialise(value, Formatted), "{\n\t\"a\": \n\t[\n\t\t1,\n\t\t2\n\t],\n\t\"b\": {\n\n\t}\n}");
    EXPECT_EQ(JSON::Serialise(JsonList{1}, Formatted), "\n[\n\t1\n]");
}

TEST(JsonWriter, FillsTheCallersBufferOrLeavesIt)
{
    std::array<std::uint8_t, 6> buffer{};
    // The span leaves out the first byte, so the five characters fill places 1 to 5 and the 0 in
    // front shows that nothing was written before it.
    EXPECT_EQ(JSON::Serialise(JsonList{1, 2}, std::span(buffer).subspan(1)), 5U);
    EXPECT_THAT(buffer, testing::ElementsAre(0, '[', '1', ',', '2', ']'));
    EXPECT_THROW(JSON::Serialise(JsonList{10, 20}, buffer), std::out_of_range);
    // [10,20] needs seven bytes and the buffer has six. Had the writer begun before noticing, a
    // '1' would stand here.
    EXPECT_EQ(buffer[1], '[');
}

TEST(JsonValue, ReadsMembersByTheExpectedType)
{
    const JsonValue reply =
        JSON::Deserialise(R"({"id":5000000000,"xp":2.5,"alias":"Mia","new":true,"none":null,"scores":[3.5,-2.5]})");
    const JsonDictionary& members = *reply.As<JsonDictionary>();

    EXPECT_EQ(members.Get<std::int64_t>("id"), 5'000'000'000);
    // 5,000,000,000 does not fit an int, and that throws instead of cutting off bits.
    EXPECT_THROW(members.Get<int>("id"), std::overflow_error);
    EXPECT_THROW(JsonValue(300).As<std::uint8_t>(), std::overflow_error);
    EXPECT_THROW(JsonValue(1e300).As<std::int64_t>(), std::overflow_error);
    EXPECT_EQ(members.Get<float>("xp"), 2.5F);
    EXPECT_EQ(members.Get<int>("xp"), 2);
    EXPECT_EQ(*members.Find<std::string>("alias"), "Mia");
    EXPECT_TRUE(members.Get<bool>("new"));

    // A member of another kind counts as not found: numbers and booleans are not converted into
    // each other, nor numbers into text.
    EXPECT_EQ(members.Find<int>("new"), std::nullopt);
    EXPECT_EQ(members.Find<bool>("id"), std::nullopt);
    EXPECT_EQ(members.Find<std::string>("id"), nullptr);
    // A null member gives the fallback, just as a missing one does.
    EXPECT_EQ(members.Get("none", 7), 7);
    EXPECT_EQ(members.Get<std::string>("missing", "none"), "none");

    const JsonList& scores = *members.Find<JsonList>("scores");
    // Halves round to the even neighbour: 3.5 to 4, but -2.5 to -2.
    EXPECT_THAT(scores[0].As<int>(), Optional(4));
    EXPECT_THAT(scores[1].As<int>(), Optional(-2));
}

TEST(JsonValue, CopiesDeeplyAndMovesLeavingNull)
{
    JsonValue value = JsonDictionary{{"list", JsonList{1, "two"}}};
    JsonValue copy = value;
    // Changes a list two levels down, which would show in the original if the copy shared anything
    // with it.
    copy.As<JsonDictionary>()->Find("list")->As<JsonList>()->push_back(3);
    EXPECT_EQ(JSON::Serialise(value), R"({"list":[1,"two"]})");
    EXPECT_EQ(JSON::Serialise(copy), R"({"list":[1,"two",3]})");

    const JsonValue moved = std::move(value);
    // Reading the value after the move is intended: it is left as null.
    EXPECT_TRUE(value.IsNull());
    EXPECT_NE(moved, copy);
}
