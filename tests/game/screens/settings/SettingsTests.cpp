/*
 * Opens the settings screen in a running game and checks which buttons it offers, whether its
 * controls act at once and keep their values, which web pages it leads to and what its credits
 * list. The tests open the screen by a flow trigger that carries the place it is opened from. They
 * then work the widgets by name and compare them with the audio manager and the save entries
 * behind them. Opening again while the screen is shown goes back first, so a test can look at a
 * fresh visit without closing the old one.
 */
#include "engine/ui/controls/Slider.h"
#include "game/audio/AudioManager.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/online/OnlineServiceManager.h"
#include "game/profile/RIROSave.h"
#include "game/stage/camera/CameraLocalInput.h"
#include "packages/ui/credits/CreditsData.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class SettingsTest : public ScreensTest
{
protected:
    void Open(const Flow::UserData& place)
    {
        // The loops and repeated visits below don't close the screen themselves. Without this, the
        // trigger would be fired from the settings, not from the screen that opens them.
        if (Active() == "Settings")
            Fire("Back");
        Flow().TriggerWithContext("Settings", place);
        Rest();
    }
    static std::string TextOf(std::string_view label)
    {
        // A missing or hidden text reads as "", so a label that isn't shown fails the comparison
        // instead of crashing the test.
        const auto* text = Find<UI::SmartText>(label);
        return text && text->IsActiveAndEnabled() ? text->GetText() : "";
    }

    AudioManager& m_audio = Flow().Game().m_audio;
};

TEST_F(SettingsTest, ShowWhatBelongsThere)
{
    // Only "menu" and "GAME" narrow the choice. An empty place and an unknown one both show the
    // buttons of the menu and those of the game.
    const struct
    {
        Flow::UserData m_place;
        bool m_isForMenu;
        bool m_isForGame;
    } cases[] = {{"menu", true, false}, {"GAME", false, true}, {{}, true, true}, {"elsewhere", true, true}};
    for (const auto& [place, isForMenu, isForGame] : cases)
    {
        Open(place);
        EXPECT_EQ(CanPress("NameButton"), isForMenu);
        EXPECT_EQ(CanPress("TermsButton"), isForMenu);
        EXPECT_EQ(CanPress("LeaveMatchButton"), isForGame);
        for (const char* button : {"TutorialButton", isForMenu ? "CreditsButton" : "LeaveMatchButton"})
            EXPECT_EQ(Obstacle(button), "");
    }
    // Counted over all four openings together: the test fails if none of them warns, just as it
    // does if two do.
    EXPECT_EQ(m_console.Count(Engine::MessageType::Warning), 1);
    const std::string id = std::to_string(Flow().Game().m_account->OrvaneUser()->m_orvaneId);
    EXPECT_EQ(TextOf("PlayerId"), "Player ID " + id);
    EXPECT_EQ(TextOf("Version"), "Version " + Engine::Device::BuiltVersion());
}

TEST_F(SettingsTest, CountAtOnceAndAreThereTheNextTime)
{
    // Both start muted, so that moving the sound slider can be seen to lift its own mute and leave
    // that of the music.
    m_audio.SetSFXMuted(true);
    m_audio.SetMusicMuted(true);
    Open("menu");
    Find<Engine::Slider>("SoundVolume")->SetValue(0.3F);
    EXPECT_FALSE(m_audio.SFXMuted()); // Who moves a slider wants to hear it.
    EXPECT_FLOAT_EQ(m_audio.SFXVolume(), 0.3F);
    EXPECT_TRUE(m_audio.MusicMuted());
    Find<Engine::Slider>("MusicVolume")->SetValue(0.6F);
    EXPECT_FALSE(m_audio.MusicMuted());
    // Muted again after the volume was set: the 0.6 has to outlast the mute, as the next visit
    // checks.
    Find<RIROSuperToggle>("MuteMusic")->SetIsOn(true);
    EXPECT_TRUE(m_audio.MusicMuted());

    Find<RIROSuperToggle>("Camera")->SetIsOn(true);
    Find<RIROSuperToggle>("Emotes")->SetIsOn(false);
    EXPECT_TRUE(CameraLocalInput::Inverted.Get());
    EXPECT_FALSE(RIROSave::EmotesEnabled.Get());

    Open("menu");
    EXPECT_FLOAT_EQ(Find<Engine::Slider>("SoundVolume")->Value(), 0.3F);
    EXPECT_FLOAT_EQ(Find<Engine::Slider>("MusicVolume")->Value(), 0.6F);
    EXPECT_FALSE(Find<RIROSuperToggle>("MuteSound")->IsOn());
    EXPECT_TRUE(Find<RIROSuperToggle>("MuteMusic")->IsOn());
    EXPECT_TRUE(Find<RIROSuperToggle>("Camera")->IsOn());
    EXPECT_FALSE(Find<RIROSuperToggle>("Emotes")->IsOn());
}

TEST_F(SettingsTest, PagesOpenOnceTheButtonHasReacted)
{
    std::string opened;
    m_phone.m_browser.m_show = [&opened](const std::string& link) { opened = link; };
    Open("menu");
    const std::pair<const char*, const char*> pages[] = {
        {"TermsButton", "https://go.riro.example/riro/terms"},
        {"HelpButton", "https://go.riro.example/riro/faq"},
        {"SupportButton", "https://support.riro.example?"},
        {"MoreGamesButton", "https://games.riro.example/moregames/play?games=riro"}};
    for (const auto& [button, page] : pages)
    {
        opened.clear();
        Press(button);
        // The page may not open 0.05 s after the press, but has to be open after 0.15 s.
        Pass(0.05F);
        EXPECT_EQ(opened, "");
        Pass(0.1F);
        EXPECT_TRUE(opened.starts_with(page)) << opened;
    }
}

TEST_F(SettingsTest, CreditsHaveEachLineOnce)
{
    auto& credits = *UI::CreditsData::LoadFromResources();
    // Entries with a # are keys of texts, so "#settings.title" has to appear as "Settings". Names
    // appear as they stand.
    credits.m_coreTeam = {"#settings.title", "Zoë"};
    credits.m_management = {"#settings.help"}; // Without names.
    credits.m_specialThanks = {"#settings.terms", "Ann", "", "Bob"};
    Open("menu");
    // Lines left over from the first visit would be counted twice in the second.
    for (int visit = 0; visit < 2; ++visit)
    {
        Fire("CreditsPopup");
        std::vector<std::string> lines;
        for (const auto* text : Engine::FindObjects<UI::SmartText>())
            if (text->Name().ends_with("(Clone)"))
                lines.push_back(text->GetText());
        for (const char* line : {"Settings", "Zoë", "Terms", "Ann", "Bob"})
            EXPECT_EQ(std::ranges::count(lines, line), 1) << line;
        EXPECT_EQ(std::ranges::count(lines, "Help"), 0);
        Fire("Back");
    }
}

} // namespace Game
