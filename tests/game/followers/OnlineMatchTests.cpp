#include "game/followers/RealtimeRoomHandler.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/ToyRoomController.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/game/online/support/OnlineGame.h"

#include <gmock/gmock.h>

using namespace Game;
using Realtime::ErrorCode;

namespace
{

// Devices that play in the rooms of one server, all on one clock.
class OnlineMatchTest : public testing::Test
{
protected:
    OnlineGame& Join(int userId, const ToyRoomController::JoinRoomContext& room = {})
    {
        const auto addLayer = [&](Engine::GameObject& object)
        {
            auto& layer = object.AddComponent<Realtime::RoomServiceRealtimeLayer>();
            layer.m_applicationId = "match";
            layer.m_servers = {{"EU", "eu"}};
            layer.SetConnector([this](const std::string&) { return m_server.Open(); });
        };
        OnlineGame& game = *m_games.emplace_back(std::make_unique<OnlineGame>(userId, m_clock, addLayer));
        game.LocalGame().m_options.m_nufPart = userId; // Tells matches by who started them.
        game.Simulation().AddHandler(std::make_unique<RealtimeRoomHandler>(game.Simulation(), *game.m_realtime));
        const Engine::Task<bool> joining = game.m_application.Do(
            [&]
            {
                ToyRoomController::Instance().OnPush();
                return ToyRoomController::Instance().JoinRoom(room);
            });
        EXPECT_TRUE(RunUntil([&] { return joining.IsComplete() && joining.Result(); }));
        return game;
    }

    bool RunUntil(const std::function<bool()>& isDone, int seconds = 60)
    {
        for (int i = 0; i < 50 * seconds && !isDone(); ++i)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_server.Update();
            for (const auto& game : m_games)
            {
                game->m_application.Step();
                game->m_application.Do([&] { LoadLevel(game->Simulation()); });
            }
        }
        return isDone();
    }

    // As quickly as the match asks for it.
    static void LoadLevel(RIROSimulation& simulation)
    {
        const PlayerState* player =
            simulation.State().m_players.TryGetPlayerState(simulation.GetMatch().LocalPlayerId());
        if (simulation.State().m_phase == GamePhase::Loading && player && !player->m_isReady)
            simulation.QueueAction({.m_type = PlayerInput::InputType::Ready});
    }

    static bool IsPlaying(OnlineGame& game)
    {
        RIROSimulation& simulation = game.Simulation();
        return simulation.Session()->IsSynced() && simulation.State().m_phase == GamePhase::Toy &&
               simulation.LocalBall();
    }

    // The names in the slots, as a device knows them.
    static std::vector<std::string> Names(OnlineGame& game)
    {
        const Engine::Context::Scope current(game.m_application.GetContext());
        std::vector<std::string> names;
        for (int slot = 0; slot < 8; ++slot)
        {
            const RIROPlayer* player = RIROPlayerManager::Instance()->GetPlayerByPlayerIndex(slot);
            names.push_back(player ? player->m_alias : "");
        }
        return names;
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_server{*m_clock};
    std::vector<std::unique_ptr<OnlineGame>> m_games;
};

TEST_F(OnlineMatchTest, PlayersMeetAndKnowEachOther)
{
    OnlineGame& host = Join(100);
    OnlineGame& guest = Join(101);
    ASSERT_TRUE(RunUntil([&] { return IsPlaying(host) && IsPlaying(guest); }));
    RunUntil([] { return false; }, 1);
    EXPECT_EQ(Names(host), Names(guest));
    EXPECT_THAT(Names(guest), testing::IsSupersetOf({"Player 100", "Player 101"}));
    const int players = guest.Simulation().State().m_players.ActivePlayerCount(); // With bots.
    EXPECT_THAT(Names(guest), testing::Contains("").Times(8 - players));
}

TEST_F(OnlineMatchTest, TheRoomKeepsTheMatchOfItsHost)
{
    OnlineGame& host = Join(100);
    OnlineGame& guest = Join(101);
    ASSERT_TRUE(RunUntil([&] { return IsPlaying(guest); }));
    const auto saved = guest.m_application.Do(
        [&] { return guest.m_realtime->Layer().GetRoomProperty(Realtime::RoomProperty::SavedSession); });
    ASSERT_TRUE(saved);
    EXPECT_LT(saved->size(), 65535U);

    // Whoever comes back alone goes on with that match, in which nobody else stands.
    const std::string room = host.m_application.Do([&] { return host.m_realtime->Layer().GetRoom().RoomName(); });
    m_games.clear();
    OnlineGame& late = Join(102, {.m_isPrivateRoom = true, .m_privateRoomName = room, .m_createRoomIfMissing = false});
    ASSERT_TRUE(RunUntil([&] { return IsPlaying(late); }, 120));
    EXPECT_EQ(late.Simulation().State().m_nufPart, 100);
    const auto isThere = [](const PlayerState& human) { return human.IsActive() && !human.HasLeft(); };
    EXPECT_EQ(std::ranges::count_if(late.Simulation().State().m_players.Humans(), isThere), 1);
}

TEST_F(OnlineMatchTest, TheRoomKeepsALevelThatBeganWithoutItsHost)
{
    Join(100);
    OnlineGame& guest = Join(101);
    const GameState& state = guest.Simulation().State();
    const auto saved = [&]
    {
        return guest.m_application.Do(
            [&] { return guest.m_realtime->Layer().GetRoomProperty(Realtime::RoomProperty::SavedSession); });
    };
    const auto isAlmostThere = [&]
    {
        return state.m_phase == GamePhase::Results &&
               guest.Simulation().GetMatch().CurrentSubFrame() + SubFrame(3) >= state.m_nextPhaseAtFrame;
    };
    ASSERT_TRUE(RunUntil(isAlmostThere, 300));
    const auto lastLevel = saved();
    const std::unique_ptr<OnlineGame> standingStill = std::move(m_games.front());
    m_games.erase(m_games.begin());
    ASSERT_TRUE(RunUntil([&] { return saved() != lastLevel; }, 10));
    EXPECT_EQ(state.m_phase, GamePhase::Loading);
}

TEST_F(OnlineMatchTest, AHostWhoDropsOutComesBack)
{
    OnlineGame& host = Join(100);
    OnlineGame& guest = Join(101);
    ASSERT_TRUE(RunUntil([&] { return IsPlaying(host) && IsPlaying(guest); }));
    RunUntil([] { return false; }, 10); // Long enough to be worth returning to.

    host.m_application.Do([&] { host.m_realtime->Disconnect(ErrorCode::Timeout); });
    ASSERT_TRUE(RunUntil([&] { return guest.m_realtime->Layer().GetLocalPlayer().m_isHost; }));
    ASSERT_TRUE(
        RunUntil([&] { return IsPlaying(host) && IsPlaying(guest) && host.m_realtime->Layer().HasJoinedRoom(); }, 120));
    EXPECT_EQ(Names(host), Names(guest));
    EXPECT_TRUE(host.m_issues.empty());
}

TEST_F(OnlineMatchTest, APlayerMovesOnToAnotherMatch)
{
    OnlineGame& other = Join(100);
    OnlineGame& lonely = Join(101, {.m_isPrivateRoom = true});
    ASSERT_TRUE(RunUntil([&] { return IsPlaying(other) && IsPlaying(lonely); }));
    const Engine::Task<bool> moving = lonely.m_application.Do(
        [] { return ToyRoomController::Instance().LeaveAndJoinRandomPublicRoom(GameMode::Endless); });
    ASSERT_TRUE(RunUntil([&] { return moving.IsComplete() && IsPlaying(lonely); }, 120));
    EXPECT_TRUE(moving.Result());
    EXPECT_EQ(lonely.Simulation().State().m_nufPart, 100);
}

} // namespace
