#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/localisation/DateFormatter.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/localisation/TimeSpanFormatter.h"

#include <gtest/gtest.h>
#include <unicode/dtfmtsym.h>
#include <unicode/numfmt.h>

namespace Localisation
{

namespace
{

using Files = std::map<std::string, std::string, std::less<>>;

class LocalisationTest : public testing::Test
{
protected:
    explicit LocalisationTest(Files files = {})
        : m_application(
              {.m_assets =
                   std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
                       std::make_shared<Engine::MemorySource>(std::move(files)),
                       std::make_shared<Engine::FolderSource>("content")}),
               .m_repeatable = true})
    {
    }

    template<class T>
    T Await(const Engine::Task<T>& task)
    {
        while (!task.IsComplete())
            m_application.Step();
        return task.Result();
    }

    static const LanguageDetails& Details(std::string_view key) { return *LanguageTable::Current().Find(key); }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

class TranslationTest : public LocalisationTest
{
protected:
    static constexpr const char* Folder = "Resources/BaseLocalisation/";

    TranslationTest()
        : LocalisationTest(
              {{Folder + std::string("BaseLocalisationManifest.json"),
                R"({"asset": {"type": "Localisation::LocalisationBaseManifest",
                    "m_supportedLanguages": ["english", "german", "spanish_mexican", "hindi"]}})"},
               {Folder + std::string("strings_english.json"),
                R"({"asset": {"type": "Localisation::StringTableData", "Strings": [
                    {"Key": "coins", "Value": "{0:N0} coins"}, {"Key": "coins", "Value": "again"}, {"Value": "no key"},
                    {"Key": "both", "Value": "{0} and {1}"}]}})"},
               {Folder + std::string("strings_german.json"),
                R"({"asset": {"type": "Localisation::StringTableData", "Strings": [
                    {"Key": "coins", "Value": "{0:N0} Münzen"}]}})"}})
    {
    }
};

// Texts that take a frame.
class SlowManifest : public LocalisationManifest
{
public:
    SlowManifest() { m_supportedLanguages = {"english", "german"}; }

    Engine::Task<const StringTableData*> LoadAsync(std::string language) override
    {
        co_await Engine::NextFrame();
        m_table.m_strings = {{"late", std::move(language)}};
        co_return &m_table;
    }

private:
    StringTableData& m_table = Engine::Asset::Create<StringTableData>();
};

} // namespace

TEST_F(TranslationTest, TextsFollowTheLanguage)
{
    LocalisationManager& texts = *LocalisationManager::Instance();
    const Parameter coins[] = {std::int64_t(1234567)};
    EXPECT_EQ(texts.Translate("coins", coins), "1,234,567 coins");
    EXPECT_EQ(texts.Translate("both", coins), "{0} and {1}");
    EXPECT_EQ(texts.Translate("none", coins), "#none");
    EXPECT_EQ(texts.Translate(""), "");
    EXPECT_EQ(texts.TryTranslate("coins", coins), "1,234,567 coins");
    EXPECT_EQ(texts.TryTranslate("none"), std::nullopt);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 2U); // The bad rows of the table.

    int changes = 0;
    texts.OnLanguageChanged().Add([&] { ++changes; });
    const Engine::Task<bool> german = texts.ChangeLanguage("german");
    const Engine::Task<bool> hindi = texts.ChangeLanguage("hindi"); // Waits, and has no texts.
    EXPECT_TRUE(Await(german));
    EXPECT_FALSE(Await(hindi));
    EXPECT_EQ(texts.CurrentLanguage(), "german");
    EXPECT_EQ(texts.Translate("coins", coins), "1\u00A0234\u00A0567 Münzen");
    EXPECT_EQ(texts.Translate("both"), "{0} and {1}"); // Not translated yet.
    EXPECT_EQ(changes, 1);

    EXPECT_TRUE(texts.IsSystemDefault());
    texts.SaveLanguageSetting();
    EXPECT_FALSE(texts.IsSystemDefault());
}

TEST_F(TranslationTest, TextsMayGoWhileTheirLanguageLoads)
{
    LocalisationManager& texts = *LocalisationManager::Instance();
    auto& slow = Engine::Asset::Create<SlowManifest>();
    const Engine::Task<> adding = texts.AddLocalisationSetAsync(slow);
    while (!adding.IsComplete())
        m_application.Step();
    EXPECT_EQ(texts.Translate("late"), "english");

    const Engine::Task<bool> german = texts.ChangeLanguage("german");
    texts.RemoveLocalisationSet(slow);
    EXPECT_EQ(texts.Translate("late"), "#late");
    EXPECT_TRUE(Await(german));
    EXPECT_EQ(texts.Translate("late"), "#late");
}

TEST(LocalisationManagerTest, StartsInThePhonesLanguage)
{
    using Engine::SystemLanguage;
    const std::tuple<SystemLanguage, const char*, const char*> phones[] = {
        {SystemLanguage::German, "AT", "german"},
        {SystemLanguage::Hebrew, "IL", "hebrew"},
        {SystemLanguage::SerboCroatian, "HR", "croatian"},
        {SystemLanguage::ChineseSimplified, "CN", "chinese_simplified"},
        {SystemLanguage::ChineseTraditional, "TW", "chinese_traditional"},
        {SystemLanguage::Spanish, "MX", "spanish_mexican"},
        {SystemLanguage::Spanish, "ES", "spanish"},
        {SystemLanguage::Portuguese, "BR", "portuguese_brazillian"},
        {SystemLanguage::Portuguese, "PT", "portuguese"},
        {SystemLanguage::Hindi, "IN", "english"}, // It has no texts.
        {SystemLanguage::Unknown, "", "english"}};
    for (const auto& [language, country, key] : phones)
        for (const auto platform : {Engine::Platform::Android, Engine::Platform::Desktop})
        {
            Engine::Application phone({.m_assets = std::make_shared<Engine::FolderSource>("content")});
            const Engine::Context::Scope current(phone.GetContext());
            Engine::Device& device = Engine::Device::Current();
            device.m_platform = platform;
            device.m_systemLanguage = language;
            device.m_country = country;
            EXPECT_EQ(LocalisationManager::Instance()->CurrentLanguage(), key);
        }
}

TEST_F(LocalisationTest, WritesDurations)
{
    const std::tuple<const char*, int, bool, bool, const char*> cases[] = {
        {"english", 90'061, true, false, "1d 1h"},
        {"english", 3600, true, false, "1h"},
        {"english", 3600, true, true, "1h 0m"},
        {"english", 60, true, true, "1m 0s"},
        {"english", 0, true, false, ""},
        {"english", 0, true, true, "0s"},
        {"french", 190'800, false, false, "2 jours 5 heure(s)"},
        {"german", 172'800, true, false, "2\u00A0T"},
        {"chinese_simplified", 90'000, true, false, "1天1小时"}};
    for (const auto& [language, seconds, useShort, keepZeros, text] : cases)
        EXPECT_EQ(TimeSpanFormatter::ToString(std::int64_t(seconds), useShort, keepZeros, Details(language)), text);
    EXPECT_EQ(TimeSpanFormatter::ToString(61.5, "0.0", true, false, Details("italian")), "1m 1,5s");
}

TEST_F(LocalisationTest, WritesDates)
{
    const auto date = Engine::DateTime::FromParts({2024, 3, 5, 12, 7, 0, 0});
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"english", "5 March, 2024", "12:07 pm"}, {"italian", "5 marzo 2024", "12:07"},
        {"japanese", "2024年3月5日", "12:07"},    {"korean", "2024년 3월 5일", "오후 12:07"},
        {"russian", "5 марта 2024 г.", "12:07"},  {"spanish_mexican", "5 de marzo de 2024", "12:07"}};
    for (const auto& [language, day, time] : cases)
    {
        EXPECT_EQ(DateFormatter::FormatDate(date, false, Details(language)), day);
        EXPECT_EQ(DateFormatter::FormatTime(date, Details(language)), time);
    }
}

// The languages' own names of months and ways to write numbers.
TEST_F(LocalisationTest, KnowsTheLanguagesAsIcuDoes)
{
    EXPECT_EQ(LanguageTable::Current().m_languages.size(), 34U);
    for (const LanguageDetails& language : LanguageTable::Current().m_languages)
    {
        SCOPED_TRACE(language.m_key);
        UErrorCode error = U_ZERO_ERROR;
        const icu::Locale locale((language.m_cultureCode + "@numbers=latn").c_str());
        const std::unique_ptr<icu::NumberFormat> numbers(icu::NumberFormat::createInstance(locale, error));
        icu::UnicodeString number;
        std::string expected;
        numbers->format(12'345'678.5, number).toUTF8String(expected);
        EXPECT_EQ(Engine::WriteNumber("12,345,678.5", language.m_numbers), expected);

        const std::vector<std::string>& months = language.m_dateFormat.m_longMonths;
        if (months.empty()) // They are numbers there.
            continue;
        // All who read German know the months' names of Germany.
        const icu::DateFormatSymbols symbols(language.m_key == "german" ? icu::Locale::getGermany() : locale, error);
        int count = 0;
        const icu::UnicodeString* names =
            symbols.getMonths(count, icu::DateFormatSymbols::FORMAT, icu::DateFormatSymbols::WIDE);
        for (int i = 0; i < 12; ++i)
        {
            std::string name;
            EXPECT_NE(months[std::size_t(i)].find(names[i].toUTF8String(name)), std::string::npos) << name;
        }
    }
}

} // namespace Localisation
