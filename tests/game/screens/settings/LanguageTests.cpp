#include "engine/scenes/Assets.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/screens/settings/LanguagePopup.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/ui/text/SmartText.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

using Localisation::LocalisationManager;

class LanguageTest : public ScreensTest
{
protected:
    LanguageTest()
    {
        Fire("Settings");
        Fire("LanguagePopup");
    }
};

TEST_F(LanguageTest, AllWithTextsAreOffered)
{
    const auto* list = Find<UI::ScrollGrid>("Languages");
    const std::vector<std::string> languages = LocalisationManager::Instance()->SupportedLanguages();
    EXPECT_EQ(list->Provider()->ScrollGridItemCount(), int(languages.size()));
    std::set<std::string> names;
    for (const std::string& language : languages)
    {
        const Engine::Task<> selecting = Engine::FindObject<LanguagePopup>()->AsyncSelectLanguage(language);
        while (!selecting.IsComplete())
            Step();
        Step();
        names.insert(Find<UI::SmartText>("Current")->GetText());
    }
    EXPECT_EQ(names.size(), languages.size());
}

TEST_F(LanguageTest, TheLastOfSeveralQuickPicksStays)
{
    const auto fontOf = [](const char* label) { return Find<UI::SmartText>(label)->ActiveFont(); };
    const Engine::Font* font = fontOf("Current");
    for (const char* language : {"korean", "german", "chinese_traditional"})
        Engine::FindObject<LanguagePopup>()->AsyncSelectLanguage(language).Forget();
    Pass(1);
    EXPECT_EQ(LocalisationManager::Instance()->CurrentLanguage(), "chinese_traditional");
    EXPECT_EQ(Core::DefaultSave::Instance().GetString(LocalisationManager::LANGUAGE_KEY, "", 0), "chinese_traditional");
    EXPECT_EQ(Find<UI::SmartText>("Current")->GetText(), "繁體中文");
    EXPECT_EQ(fontOf("Current"), Engine::LoadResource<Engine::Font>("Fonts/GameChineseTraditional"));

    Engine::FindObject<LanguagePopup>()->AsyncSelectLanguage("english").Forget();
    Pass(1);
    EXPECT_EQ(fontOf("Current"), font);
}

TEST_F(LanguageTest, MessagesAreInTheNewLanguageAtOnce)
{
    Engine::FindObject<LanguagePopup>()->AsyncSelectLanguage("german").Forget();
    Pass(1);
    EXPECT_EQ(Flow().Game().m_inbox->Messages().at(0)->m_data.m_title, "Willkommen!");
}

} // namespace Game
