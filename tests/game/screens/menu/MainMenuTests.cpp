#include "engine/device/Input.h"
#include "engine/objects/Find.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/economy/Economy.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/screens/menu/ChestUIButton.h"
#include "game/screens/menu/SeasonalBackgroundController.h"
#include "game/stage/BallBoostVisualsComponent.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class MainMenuTest : public ScreensTest
{
protected:
    void ComeBack()
    {
        Fire("Settings");
        Fire("Back");
    }

    // Each slot's type, in their order.
    static std::vector<int> ChestSlots()
    {
        std::map<std::string, int> types;
        for (const auto* button : Engine::FindObjects<UI::SuperButton>())
            if (button->GetComponent<ChestUIButton>())
                types[button->Name()] = button->ButtonType();
        std::vector<int> slots;
        for (const auto& [name, type] : types)
            slots.push_back(type);
        return slots;
    }
    static std::string Decoration()
    {
        std::string names;
        for (const Engine::Transform* part :
             Engine::FindObject<SeasonalBackgroundController>()->GetTransform().Children())
            if (Engine::EnumFromText<SeasonConfig::Season>(part->Name()) && part->GetGameObject().ActiveSelf())
                names += part->Name();
        return names;
    }
};

TEST_F(MainMenuTest, ChestsShowWhichOfThemCanBeOpened)
{
    using enum ChestUIButton::ButtonState;
    ChestManager& chests = Flow().Game().m_economy.m_chests;
    EXPECT_EQ(ChestSlots(), std::vector<int>(4, Empty));

    for (int i = 0; i < 3; ++i)
        chests.TryGiveEarnedChest();
    ComeBack();
    EXPECT_EQ(ChestSlots(), (std::vector<int>{Active, Idle, Idle, Empty})); // The one to begin with.

    chests.BeginTracker(chests.ChestInstances()[1]);
    ComeBack();
    EXPECT_EQ(ChestSlots(), (std::vector<int>{Idle, Active, Idle, Empty}));
}

TEST_F(MainMenuTest, OneButtonLeadsNewPlayersThroughTheirFirstVisits)
{
    struct Case
    {
        int m_part;
        bool m_comesFromMatch;
        int m_partThen;
        std::string m_leadsTo;
        bool m_isPublic;
    };
    for (const Case& c :
         {Case{NUFManager::FIRST_GAME, false, NUFManager::FIRST_GAME, "LobbyUI", false},
          Case{NUFManager::SECOND_GAME, false, NUFManager::SECOND_GAME, "TutorialPopup", false},
          Case{NUFManager::SECOND_GAME, true, NUFManager::NUF_PART_COUNT, "LobbyUI", true}})
    {
        SCOPED_TRACE(c.m_partThen);
        NUFManager::Instance()->SetNUFPart(c.m_part);
        NUFManager::GamePlayed.Set(c.m_comesFromMatch);
        ComeBack();
        EXPECT_EQ(NUFManager::GetCurrentPart(), c.m_partThen);
        Press("PlayButton");
        WaitFor(c.m_leadsTo);
        if (c.m_leadsTo == "LobbyUI")
        {
            EXPECT_EQ(Flow().Game().m_realtime.Layer().GetRoom().IsVisible(), c.m_isPublic);
            Flow().QuitToMainMenu();
        }
        else
            Fire("Back");
        WaitFor("MainMenu");
    }
}

TEST_F(MainMenuTest, PlayersWhoNeverSawTheirFriendsAreShownTheWay)
{
    NUFManager::Instance()->SkipNUF();
    RIROSave::TotalGamesPlayed.Set(5);
    EXPECT_FALSE(Flow().Game().m_tutorial.AnyVisible());
    ComeBack();
    EXPECT_TRUE(Flow().Game().m_tutorial.AnyVisible());
    EXPECT_NE(Obstacle("PlayButton"), "");

    Fire("Back");
    EXPECT_EQ(Active(), "QuitPopup");
    Press("StayButton");
    WaitFor("MainMenu");
    Step();
    EXPECT_NE(Obstacle("PlayButton"), "");
    Press("FriendsButton");
    WaitFor("JoinFriendsPopup");
    EXPECT_FALSE(Flow().Game().m_tutorial.Darkenator().Visible());
    Fire("Back");
    EXPECT_FALSE(Flow().Game().m_tutorial.Darkenator().Visible());
}

TEST_F(MainMenuTest, TheTabThatIsPressedLastCounts)
{
    Flow().TriggerWithContext("Settings", "menu");
    Step();
    Find<RIROSuperToggle>("StoreTab")->SetIsOn(true); // Too late.
    Rest();
    EXPECT_EQ(Active(), "Settings");
    Fire("Back");

    for (const char* tab : {"StoreTab", "MenuTab", "CustomizationTab"}) // Faster than the screens come.
    {
        Find<RIROSuperToggle>(tab)->SetIsOn(true);
        Step();
        for (const auto* toggle : Engine::FindObjects<RIROSuperToggle>())
            EXPECT_EQ(toggle->IsOn(), toggle->Name() == tab) << toggle->Name();
    }
    WaitFor("Customization");
    Pass(0.5F);
    EXPECT_EQ(Active(), "Customization");
}

// It flies through a loop for its trail, and turns over on the way.
TEST_F(MainMenuTest, ASharedPictureShowsTheBallsFace)
{
    Flow().Trigger("ShareScreen");
    const Engine::UIImage* picture = nullptr;
    for (int frame = 0; frame < 200 && !(picture && picture->ActiveSprite()); ++frame, Step())
        picture = Find<Engine::UIImage>("Picture");
    ASSERT_TRUE(picture && picture->ActiveSprite());
    const Engine::Transform& ball = Engine::FindObject<BallBoostVisualsComponent>()->GetTransform();
    EXPECT_GT((ball.Rotation() * Engine::Vector3::Up).y, 0.95F);
}

TEST_F(MainMenuTest, EachSeasonHasItsOwnDecoration)
{
    using Season = SeasonConfig::Season;
    auto& background = *Engine::FindObject<SeasonalBackgroundController>();
    EXPECT_EQ(Decoration(), "");
    for (const auto& [name, season] : EnumNames(Season()))
    {
        SeasonConfig seasons;
        seasons.ReadKeyValueConfig({{std::string(name), R"({"start": "01/01/0001", "end": "31/12/0001"})"}});
        for (int returns = 0; returns < 2; ++returns)
            background.ApplySeason(seasons);
        EXPECT_EQ(Decoration(), season == Season::None ? "" : name);
    }
    background.ApplySeason(SeasonConfig());
    EXPECT_EQ(Decoration(), "");

    m_game.Application().Pause(true);
    m_clock->Advance(std::chrono::days(304));
    m_rooms.Update();
    m_game.Application().Pause(false);
    Pass(3);
    EXPECT_EQ(Decoration(), "Easter");
}

TEST_F(MainMenuTest, EscapeEndsTheSearchForAServerThatIsGone)
{
    m_isServerGone = true;
    Press("PlayButton");
    Pass(3); // The next attempt is still to come.
    EXPECT_TRUE(Flow().Game().m_loadingScreen.ShowingLoadingScreen());
    Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
    Pass(20);
    EXPECT_EQ(Flow().ActiveState()->Name(), "MainMenu");
    EXPECT_FALSE(Flow().Game().m_loadingScreen.ShowingLoadingScreen());
    EXPECT_FALSE(Flow().Game().m_messages.IsShowing());
}

} // namespace Game
