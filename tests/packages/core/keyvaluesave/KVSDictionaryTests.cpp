/*
 * Checks the rules of the key-value dictionary and its lists: what counts as a change, how a key
 * holds on to its kind, and how null texts and times are stored. Changes in nested containers must
 * show at the outermost dictionary. The last test covers the decimal type, which keeps numbers as
 * text but compares them by value.
 */
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"
#include "packages/core/keyvaluesave/KVSList.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Core;
using Engine::DateTime;

TEST(KVSDictionaryTest, IsModifiedOnlyByRealChanges)
{
    constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
    KVSDictionary dictionary;
    dictionary.SetInt("int", 5);
    dictionary.SetFloat("float", 0);
    // NaN is unequal even to itself, so a plain comparison would report a change each time it is
    // stored again.
    dictionary.SetFloat("nan", NaN);
    dictionary.SetDecimal("decimal", Decimal("1.0"));
    dictionary.SetString("null", std::nullopt);
    // Two levels down, so that a change made here has to be seen through both dictionaries above.
    const auto inner = dictionary.GetDictionary("outer", true)->GetDictionary("inner", true);

    using Change = std::pair<bool, std::function<void()>>;
    // The entries run in this order on one dictionary and depend on it: the first Clear finds the
    // inner dictionary empty and changes nothing, the later one finds content.
    const Change changes[] = {
        {false, [&] { dictionary.SetInt("int", 5); }},
        {false, [&] { dictionary.SetFloat("float", -0.0F); }},
        {false, [&] { dictionary.SetFloat("nan", NaN); }},
        {false, [&] { dictionary.SetDecimal("decimal", Decimal("1.00")); }},
        {false, [&] { dictionary.SetString("null", std::nullopt); }},
        {false, [&] { dictionary.GetList("absent", false); }},
        {false, [&] { dictionary.RemoveKey("absent"); }},
        {false, [&] { inner->Clear(); }},
        {true, [&] { dictionary.SetInt("int", 6); }},
        {true, [&] { dictionary.SetString("null", ""); }},
        {true, [&] { inner->SetBool("deep", false); }},
        {true, [&] { inner->GetList("list", true); }},
        {true, [&] { inner->GetList("list", false)->AddInt(1); }},
        {true, [&] { inner->Clear(); }},
        {true, [&] { dictionary.RemoveKey("int"); }},
    };
    for (std::size_t i = 0; i < std::size(changes); ++i)
    {
        dictionary.SetIsModified(false);
        changes[i].second();
        EXPECT_EQ(dictionary.IsModified(), changes[i].first) << "change " << i;
    }
}

TEST(KVSDictionaryTest, AKeyKeepsItsKindUntilItIsRemoved)
{
    KVSDictionary dictionary;
    dictionary.SetString("a", "text");
    dictionary.SetInt("b", 1);
    dictionary.SetIsModified(false);
    try
    {
        dictionary.SetInt("a", 5);
        FAIL();
    }
    catch (const KVSTypeException& error)
    {
        EXPECT_STREQ(error.what(), "KVS expected type KVSValueInt but found type KVSValueString!");
    }
    EXPECT_THROW(dictionary.GetDictionary("a", true), KVSTypeException);
    // A refused call must leave no trace, neither in the value nor in the mark.
    EXPECT_FALSE(dictionary.IsModified());

    dictionary.RemoveKey("a");
    dictionary.SetInt("a", 5);
    EXPECT_EQ(dictionary.GetInt("a", 0), 5);
    // Keys keep the order in which they were added. Removing "a" gave up its place, so it now
    // follows "b".
    EXPECT_EQ(dictionary.Keys(), (std::vector<std::string>{"b", "a"}));

    // Unlike SetInt, SetList takes over a key that holds another kind. The list it returns is the
    // stored one, as the item added through it shows below.
    const auto list = dictionary.SetList("a", std::make_shared<KVSList>());
    list->AddInt(7);
    // Null is refused before anything is replaced, so the list with the 7 remains.
    EXPECT_THROW(dictionary.SetList("a", nullptr), std::invalid_argument);
    EXPECT_THROW(dictionary.SetDictionary("a", nullptr), std::invalid_argument);
    EXPECT_EQ(dictionary.GetList("a", false)->GetInt(0), 7);
    EXPECT_THROW(list->GetString(0), KVSTypeException);
    EXPECT_THROW(list->GetInt(1), std::out_of_range);
}

TEST(KVSDictionaryTest, TextsMayBeNull)
{
    KVSDictionary dictionary;
    EXPECT_EQ(dictionary.GetString("a", "default"), "default");
    EXPECT_EQ(dictionary.GetString("a", std::nullopt), std::nullopt);
    dictionary.SetString("a", std::nullopt);
    // The key exists, so the default is not used as such. It only decides how the stored null
    // comes back: as an empty text here, and as null when the default is null.
    EXPECT_EQ(dictionary.GetString("a", "default"), "");
    EXPECT_EQ(dictionary.GetString("a", std::nullopt), std::nullopt);
}

TEST(KVSDictionaryTest, TimesAreKeptInUtcOnly)
{
    // The capture needs a current context, and the dictionary reports its complaint there.
    Engine::Context application;
    Engine::Context::Scope current(application);
    Engine::ConsoleCapture console;

    KVSDictionary dictionary;
    dictionary.SetDateTime("a", DateTime(5, DateTime::Kind::Local));
    EXPECT_TRUE(console.Contains("KVS Requires you to use UTC format DateTimes!"));
    // The local time is not kept, yet the key now exists with a time of zero, so the default of 9
    // ticks is not returned.
    EXPECT_EQ(dictionary.GetDateTime("a", DateTime(9)), DateTime(0));

    dictionary.SetDateTime("a", DateTime(5, DateTime::Kind::Utc));
    EXPECT_EQ(dictionary.GetDateTime("a", DateTime(9)), DateTime(5));
}

TEST(DecimalTest, ReadsAndComparesNumbersAsWritten)
{
    // Leading zeros are dropped, while trailing ones stay in the text and are ignored in
    // comparisons.
    EXPECT_EQ(Decimal("-012.50").Text(), "-12.50");
    EXPECT_EQ(Decimal("79228162514264337593543950335").Text(), "79228162514264337593543950335");
    EXPECT_EQ(Decimal("-0.0"), Decimal());
    EXPECT_EQ(Decimal("100"), Decimal("100.0"));
    EXPECT_NE(Decimal("100"), Decimal("10"));
    // Among the refused texts are the number one above the largest, which is accepted above, and
    // one with too many decimals. Neither is rounded or cut.
    for (const char* text :
         {"", "-", ".5", "5.", "1e5", "+1", "1 ", "79228162514264337593543950336", "0.00000000000000000000000000001"})
        EXPECT_THROW(Decimal{text}, std::invalid_argument) << text;
}
