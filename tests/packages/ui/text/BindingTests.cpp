#include "engine/application/Application.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/Clock.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/ui/text/LanguageComponents.h"
#include "packages/ui/text/TimerLocaliseText.h"

#include <gtest/gtest.h>

using namespace UI;
using Engine::RectTransform;
using Engine::TextAnchor;

namespace
{

constexpr std::string_view Table = R"({"asset": {"type": "Localisation::StringTableData", "Strings": [)";

class BindingTest : public testing::Test
{
protected:
    static Engine::MemorySource MakeTexts()
    {
        const std::string folder = "Resources/BaseLocalisation/";
        return Engine::MemorySource(
            {{"Resources/ConfigManagerData.json", R"({"asset": {"type": "Core::ConfigManager"}})"},
             {folder + "BaseLocalisationManifest.json",
              R"({"asset": {"type": "Localisation::LocalisationBaseManifest",
                  "m_supportedLanguages": ["english", "arabic", "greek"]}})"},
             {folder + "strings_english.json",
              std::string(Table) + R"({"Key": "won", "Value": "{0} has <b>won</b> [PRIZE]"},
                                      {"Key": "prize", "Value": "a cup"}]}})"},
             {folder + "strings_greek.json", std::string(Table) + R"({"Key": "won", "Value": "ρόδα<b>ώρα</b>"}]}})"},
             {folder + "strings_arabic.json", std::string(Table) + R"({"Key": "won", "Value": "فاز"}]}})"}});
    }

    void ChangeLanguage(const std::string& language)
    {
        const Engine::Task<bool> change = Localisation::LocalisationManager::Instance()->ChangeLanguage(language);
        while (!change.IsComplete())
            m_application.Step();
        EXPECT_TRUE(change.Result());
    }

    template<class T>
    static T& Add(const std::string& fields = "")
    {
        Engine::ObjectFile::Contents contents;
        Engine::ObjectFile(
            "test", R"({"objects": [{"name": "label", "transform": {"type": "Engine::RectTransform"}, "components": [
                        {"type": "UI::SmartText"}, {"type": ")" +
                        std::string(Engine::Type::Of<T>().Name()) + "\"" + fields + "}]}]}")
            .Load(contents);
        contents.m_roots[0]->Place(Engine::SceneList::Current().Active());
        return *contents.m_roots[0]->GetComponent<T>();
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{
        {.m_clock = m_clock,
         .m_assets = std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
             std::make_shared<Engine::MemorySource>(MakeTexts()), std::make_shared<Engine::FolderSource>("content")}),
         .m_repeatable = true}};
    Engine::Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(BindingTest, TextsFollowTheirKeyAndTheLanguage)
{
    auto& label = Add<LocaliseSmartText>(R"(, "m_key": "won", "m_capitalise": true)");
    const auto text = [&] { return label.TextComponent()->GetText(); };
    int shown = 0;
    label.m_onLocalisationCompleted.Add([&] { ++shown; });
    label.AddReplacement("PRIZE", "prize", true);
    label.AddReplacement("[", "(<img=cup/>PRIZE ", false); // Applied first.
    label.AddReplacement("]", "?", false);
    label.AddReplacement("]", "!", false);
    label.RemoveReplacement("]");
    label.m_parameters = {SmartTextParser::Escape("<ann>")};
    EXPECT_EQ(text(), "");
    m_application.Step();
    EXPECT_EQ(text(), "<lt/>ANN<gt/> HAS <b>WON</b> (<img=cup/>A CUP A CUP]");

    label.SetEnabled(false);
    ChangeLanguage("greek");
    EXPECT_EQ(shown, 1);
    label.SetEnabled(true);
    EXPECT_EQ(text(), "ΡΟΔΑ<b>ΏΡΑ</b>");
    ChangeLanguage("arabic");
    EXPECT_EQ(text(), "فاز");
    label.SetKey("");
    EXPECT_EQ(text(), "");
    EXPECT_EQ(shown, 4);
    EXPECT_THROW(label.AddReplacement("", "a", false), std::invalid_argument);
}

TEST_F(BindingTest, CountdownsAreWrittenInTheLanguage)
{
    const auto start = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    const auto add = [&](const std::string& fields)
    {
        auto& timer = Add<TimerLocaliseText>(R"(, "m_useShort": true)" + fields);
        timer.SetTimer(std::make_shared<Core::OfflineTimeModel>(start + 62));
        return &timer;
    };
    const std::pair<TimerLocaliseText*, const char*> timers[] = {
        {add(""), "1m 2s"},
        {add(R"(, "m_mode": "GlyphPrefix")"), "<img=Timer/>1m 2s"},
        {add(R"(, "m_mode": "Localised", "m_key": "won")"), "1m 2s has <b>won</b> [PRIZE]"}};
    int completed = 0;
    timers[0].first->m_onTimerCompleted.Add([&] { ++completed; });
    m_application.Step();
    for (const auto& [timer, text] : timers)
        EXPECT_EQ(timer->GetComponent<SmartText>()->GetText(), text);

    const std::string& text = timers[0].first->GetComponent<SmartText>()->GetText();
    m_clock->Advance(std::chrono::seconds(2));
    m_application.Step();
    EXPECT_EQ(text, "1m");
    m_clock->Advance(std::chrono::seconds(60));
    m_application.Step();
    ChangeLanguage("greek");
    EXPECT_EQ(text, "");
    EXPECT_EQ(completed, 1);
}

TEST_F(BindingTest, ThingsTurnRoundForLanguagesFromTheRight)
{
    auto& left = Add<JustifyByLanguageDirection>();
    auto& right = Add<JustifyByLanguageDirection>(R"(, "m_justifyMode": "RightAlignedInEnglish")");
    auto& arrow = Add<MirrorForRtl>();
    auto& arabic = Add<ShowForSpecificLanguage>(R"(, "m_whichLanguages": ["arabic", "thai"])");
    const auto alignment = [](const JustifyByLanguageDirection& text)
    { return text.GetComponent<SmartText>()->GetFontData().m_alignment; };
    for (const bool isRtl : {false, true, false})
    {
        ChangeLanguage(isRtl ? "arabic" : "english");
        EXPECT_EQ(alignment(left), isRtl ? TextAnchor::UpperRight : TextAnchor::UpperLeft);
        EXPECT_EQ(alignment(right), isRtl ? TextAnchor::UpperLeft : TextAnchor::UpperRight);
        EXPECT_EQ(arrow.GetTransform().LocalScale().x, isRtl ? -1 : 1);
        EXPECT_EQ(arabic.GetGameObject().ActiveInHierarchy(), isRtl);
    }

    using Localisation::BidiMode;
    SmartText::SetGlobalBidiMode(BidiMode::RightToLeft);
    EXPECT_EQ(SmartText::GlobalBidiMode(), BidiMode::RightToLeft);
    ChangeLanguage("greek");
    EXPECT_EQ(SmartText::GlobalBidiMode(), Localisation::LocalisationManager::Instance()->GlobalBidiMode());
}
