#include "engine/device/Device.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "game/online/OnlineServiceManager.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/rooms/Properties.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "game/screens/match/emotes/ToyEmoteUIController.h"
#include "game/screens/match/standings/LeaderboardIndexComponent.h"
#include "game/screens/match/standings/Standings.h"
#include "game/utils/DataSerialisation.h"
#include "tests/game/screens/ScreensTest.h"

#include <cmath>
#include <set>

namespace Game
{

class LobbyTest : public ScreensTest
{
protected:
    static bool IsShown(std::string_view name) { return Find<Engine::Transform>(name); }
    static bool IsStartTheNextStep()
    {
        const auto* start = Find<RIROSuperButton>("StartButton");
        return start && start->ButtonType() == UI::SuperButtonType::CTA;
    }
    void StepFriend() override
    {
        m_friend.Service();
        m_guest.Service();
    }

    const Rooms::Connector m_connector = [this](const std::string&) { return m_rooms.Open(); };
    Rooms::Client m_friend{m_connector, *m_clock};
    Rooms::Client m_guest{m_connector, *m_clock};
};

TEST_F(LobbyTest, TheHostSeesTheCodeAndStartsTheMatch)
{
    Press("PlayButton");
    WaitFor("LobbyUI");
    EXPECT_FALSE(IsShown("Code"));
    EXPECT_FALSE(IsShown("StartButton"));
    EXPECT_TRUE(IsShown("Free"));
    Press("LeaveButton");
    Press("MessageButton2");
    WaitFor("MainMenu");

    NUFManager::ShareClicked.Set(true); // Nothing else than the code could be pressed.
    Fire("LobbyUI");
    Pass(1);
    EXPECT_TRUE(IsShown("Code"));
    Press("StartButton");
    WaitFor("PlayerHittingBall");
}

TEST_F(LobbyTest, TheCountdownEndsWithTheLastSecond)
{
    Press("PlayButton");
    WaitFor("LobbyUI");
    std::vector<std::string> shown;
    for (; Active() == "LobbyUI"; Step())
        if (const auto* text = Find<UI::SmartText>("StartsIn");
            text && (shown.empty() || shown.back() != text->GetText()))
            shown.push_back(text->GetText());
    ASSERT_GT(shown.size(), 3U);
    EXPECT_EQ(shown[shown.size() - 2], "Starting in 2");
    EXPECT_EQ(shown.back(), "Starting in 1");
}

TEST_F(LobbyTest, OthersSeeWhoStartsTheMatch)
{
    Fire("LobbyUI");
    m_friend.SetUserId("5000");
    m_guest.SetUserId("5001");
    for (Rooms::Client* client : {&m_friend, &m_guest})
        client->Connect({.m_applicationId = Engine::Device::BuiltName(), .m_regions = {{"EU", "EU"}}});
    Pass(1);
    auto& layer = dynamic_cast<Realtime::RoomServiceRealtimeLayer&>(Flow().Game().m_realtime.Layer());
    RIROPlayer bea = Flow().Game().m_players.CreateLocalPlayer();
    bea.m_orvaneId = PlayerId(5000);
    bea.m_alias = "Bea";
    m_friend.SetPlayerProperties(layer.RoomClient().LocalPlayer().m_properties);
    m_friend.SetPlayerProperties(
        {Realtime::PlayerProperty::Id.Of(5000),
         Realtime::PlayerProperty::Profile.Of(DataSerialisation::SerialiseToJSON(bea))});
    m_friend.JoinRoom(layer.GetRoom().RoomName());
    Pass(0.2F);
    EXPECT_TRUE(IsStartTheNextStep());
    EXPECT_FALSE(IsShown("HostStarts"));

    m_guest.SetPlayerProperties(layer.RoomClient().LocalPlayer().m_properties);
    m_guest.JoinRoom(layer.GetRoom().RoomName());
    Pass(1);
    m_friend.AskForOtherHost();
    m_guest.AskForOtherHost();
    m_guest.LeaveRoom();
    Pass(0.2F);
    EXPECT_FALSE(IsShown("StartButton"));
    ASSERT_TRUE(IsShown("HostStarts"));
    EXPECT_EQ(Find<UI::SmartText>("HostStarts")->GetText(), "Bea starts the match");

    m_friend.LeaveRoom(true); // They may come back.
    Pass(0.2F);
    ASSERT_TRUE(IsShown("StartButton"));
    EXPECT_FALSE(IsStartTheNextStep());
    EXPECT_FALSE(IsShown("HostStarts"));
}

TEST_F(LobbyTest, LongNamesAreCut)
{
    Flow().Game().m_account->ChangeName(" Hohensteiner-Langenburg").Forget();
    Pass(1);
    Fire("LobbyUI");
    Pass(1);
    EXPECT_EQ(Standings::Of(Flow().Game()).m_entries.at(0).m_name, "Hohensteiner");
}

TEST_F(LobbyTest, PlayersStandInTwoRowsOnEveryCourse)
{
    for (const char* level :
         {"LEVELS_STRIP_01", "LEVELS_MOON_LARGE_01"}) // One begins with a start that isn't outermost.
    {
        SCOPED_TRACE(level);
        CourseManager::Instance()->SaveOverrides({{"ENV_BEACH_01", level, -1}}, true);
        NUFManager::ShareClicked.Set(true);
        Fire("LobbyUI");
        Pass(1);
        std::set<int> heights;
        for (const auto* place : Engine::FindObjects<LeaderboardIndexComponent>())
            heights.insert(int(
                std::lround(static_cast<const Engine::RectTransform&>(place->GetTransform()).AnchoredPosition().y)));
        EXPECT_EQ(heights.size(), 2U);
        Press("LeaveButton");
        Press("MessageButton2");
        WaitFor("MainMenu");
    }
}

TEST_F(LobbyTest, PlayersStayInAWindowThatBecomesNarrow)
{
    Engine::Device::Current().m_screenWidth = 4000;
    Fire("LobbyUI");
    Pass(1);
    Engine::Device::Current().m_screenWidth = 1080;
    Pass(0.1F);
    for (const auto* place : Engine::FindObjects<LeaderboardIndexComponent>())
    {
        const auto& rect = static_cast<const Engine::RectTransform&>(place->GetTransform());
        EXPECT_LT(std::abs(rect.AnchoredPosition().x), rect.ParentRect()->Size().x * 0.4F); // With all of their balls.
    }
}

TEST_F(LobbyTest, EmotesPopUpBesideTheirPlayerOneAtATime)
{
    Fire("LobbyUI");
    Pass(1);
    const auto press = [](std::size_t button) { Engine::FindObjects<EmoteButtonUI>().at(button)->OnButtonPressed(); };
    const auto shown = [](bool isLocal)
    {
        std::string picture;
        for (const auto* row : Engine::FindObjects<LeaderboardIndexComponent>())
            for (const auto* bubble : row->GetGameObject().GetComponentsInChildren<EmoteUI>())
                if (row->IsLocal() == isLocal && bubble->GetTransform().LocalScale().x > 0)
                    for (const auto* image : bubble->GetGameObject().GetComponentsInChildren<Engine::UIImage>())
                        if (image->Name() == "Image")
                            picture = *Engine::Assets::Current().PathOf(*image->ActiveSprite());
        return picture;
    };
    press(0);
    Pass(0.2F);
    press(1);
    press(2);
    Pass(0.2F);
    EXPECT_EQ(shown(true), "Resources/Pictures/Emotes/Nice");
    Pass(1);
    EXPECT_EQ(shown(true), "Resources/Pictures/Emotes/Oops");
    EXPECT_EQ(shown(false), "");
    Pass(3);
    EXPECT_EQ(shown(true), "");

    Engine::FindObjects<ToyEmoteUIController>().at(0)->PreviousPage(); // To the last one.
    press(3);
    Pass(0.2F);
    EXPECT_EQ(shown(true), "Resources/Pictures/Emotes/Think");
}

} // namespace Game
