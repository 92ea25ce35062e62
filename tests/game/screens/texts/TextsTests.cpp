#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "packages/ui/text/LocaliseText.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

// The smallest letters that one reads with ease on a phone, whose width has 1080 units.
constexpr float Readable = 26;

// Texts that show only at times count, too: a last day, a purchase that is pending, the results.
void ShowAllTexts()
{
    for (auto* text : Engine::FindObjects<UI::LocaliseSmartText>(true))
        for (Engine::Transform* above = &text->GetTransform(); above; above = above->Parent())
            if (!above->GetGameObject().ActiveSelf())
                above->GetGameObject().SetActive(true);
}

std::string FindFaults()
{
    std::string faults;
    for (const auto* localised : Engine::FindObjects<UI::LocaliseSmartText>())
    {
        UI::SmartText& text = *localised->TextComponent();
        const UI::SmartTextGenerator& laidOut = text.CachedSmartTextGenerator();
        const float size = float(laidOut.FontSize()) / text.PixelsPerUnit();
        if (!text.GetText().empty() && (size < Readable || !laidOut.IsWhole()))
            faults += Engine::Format("\n{0}: '{1}' in {2}", localised->Key(), text.GetText(), int(size));
    }
    return faults;
}

} // namespace

// Each screen by the triggers that lead there.
class TextsTest : public ScreensTest, public testing::WithParamInterface<std::vector<std::string>>
{
protected:
    TextsTest() : ScreensTest({}, std::make_shared<Engine::FreeTypeFonts>()) {}

    void Speak(const std::string& language)
    {
        const Engine::Task<bool> changing = Localisation::LocalisationManager::Instance()->ChangeLanguage(language);
        while (!changing.IsComplete())
            Step();
        Pass(0.05F); // Layouts follow.
    }
};

TEST_P(TextsTest, CanBeReadInEveryLanguage)
{
    for (const std::string& trigger : GetParam())
        Fire(trigger);
    ASSERT_EQ(Active(), GetParam().back());
    ShowAllTexts();
    for (const std::string& language : Localisation::LocalisationManager::Instance()->SupportedLanguages())
    {
        Speak(language);
        const std::string faults = FindFaults();
        EXPECT_TRUE(faults.empty()) << language << faults;
    }
}

using Way = std::vector<std::string>;
INSTANTIATE_TEST_SUITE_P(
    Screens, TextsTest,
    testing::Values(
        Way{"MainMenu"}, Way{"Store"}, Way{"Customization"}, Way{"ChestInfoPopup"}, Way{"CustomizationUnlockedPopup"},
        Way{"LevelUpPopup"}, Way{"RewardPopup"}, Way{"FTOPopup"}, Way{"EnterNamePopup"}, Way{"TutorialPopup"},
        Way{"JoinFriendsPopup"}, Way{"RateGamePopup"}, Way{"ShareScreen"}, Way{"CloudConflict"},
        Way{"NotificationTurnOn"}, Way{"PurchaseConfirmationPopup"}, Way{"PurchaseMessagePopup"}, Way{"Settings"},
        Way{"Settings", "InboxPopup"}, Way{"Settings", "CreditsPopup"}, Way{"QuitPopup"}, Way{"LobbyUI"},
        Way{"LobbyUI", "ToyUI"}),
    [](const auto& test) { return test.param.back(); });

} // namespace Game
