/*
 * Plays rollback sessions through WebsocketRollbackNetwork against a RelayServer in the same
 * process. Each Player joins a network, a toy simulation, a session and a pacer, and records the
 * state of its frames. The test's thread moves the application and the players on in Wait, while
 * the relay answers on its own thread. One test compares the states of two players and lets the
 * host go; the other follows one player through rooms and looks at the raw messages sent.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "game/relay/WebsocketRollbackNetwork.h"
#include "packages/rollback/IFrameRecorder.h"
#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"
#include "tests/game/relay/RelayServer.h"
#include "tests/packages/rollback/support/ToySimulation.h"

#include <thread>

#include <gtest/gtest.h>

using namespace Realtime;
using namespace Rollback;
using namespace std::chrono_literals;

namespace
{

constexpr RollbackConfig s_config{.m_maxPredictionFrames = 16};

class Player : public IFrameRecorder
{
public:
    explicit Player(std::uint16_t port) : m_network("localhost", port)
    {
        // The input changes on every seventh call: six calls give 0, the next seven give 1, and so
        // on.
        m_game.m_localInput = [this](Rollback::ByteWriter& writer) { writer.Write(std::uint8_t(++m_input / 7)); };
        m_network.SetHandshakeHandler(m_game);
        m_session.StartRecordingSession(*this);
    }

    void Update()
    {
        // Incoming messages are taken in before the pacer gets its turn.
        m_network.Relay().Update();
        m_pacer.Update();
    }

    void OnSessionStarted(Frame) override {}
    void OnSessionEnded() override {}
    void RecordFrames(const RollbackHistory& history, int start, int end) override
    {
        // Keyed by frame number, so a frame recorded again replaces its earlier state.
        for (int i = start; i < end && end != history.End(); ++i)
            m_states[history[i].m_frameNumber] = history[i].m_gameStateData.Reader().Read<std::uint64_t>();
    }

    // The order matters: the session refers to the game and the network, and the pacer to the
    // session, so each is built after what it uses and destroyed before it.
    WebsocketRollbackNetwork m_network;
    ToySimulation m_game{s_config};
    RollbackSession m_session{m_game, m_network, s_config};
    RollbackFramePacer m_pacer{m_session, 20};
    std::map<Frame, std::uint64_t> m_states;
    int m_input = 0;
};

class WebsocketRelayTest : public testing::Test
{
protected:
    // Nothing moves on between calls, so everyone whose part is needed must be in the list. Gives
    // up after 20 seconds; the condition is asked once more at the end, and that answer is the
    // result.
    bool Wait(std::initializer_list<Player*> players, const std::function<bool()>& condition)
    {
        for (const auto end = std::chrono::steady_clock::now() + 20s;
             !condition() && std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(1ms))
        {
            m_application.Step();
            for (Player* player : players)
                player->Update();
        }
        return condition();
    }

    // Result is asked only of a finished task; one that does not finish in time counts as false.
    bool Await(Player& player, const Engine::Task<bool>& task)
    {
        return Wait({&player}, [&] { return task.IsComplete(); }) && task.Result();
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    RelayServer m_server;
};

} // namespace

TEST_F(WebsocketRelayTest, PlayersShareASessionAndOutliveItsHost)
{
    // Declared outside the block, so that it lives on when the first player, the host, is
    // destroyed at the end of it.
    Player second(m_server.Port());
    std::map<Frame, std::uint64_t> states;
    {
        Player first(m_server.Port());
        for (Player* player : {&first, &second})
        {
            ASSERT_TRUE(Wait({&first, &second}, [&] { return player->m_network.Relay().IsConnected(); }));
            player->m_network.Relay().JoinRoom("R1").Forget();
            // The first player is in its session before the second one joins, which makes it the
            // host.
            ASSERT_TRUE(Wait({&first, &second}, [&] { return player->m_session.IsSynced(); }));
        }
        EXPECT_TRUE(Wait({&first, &second}, [&] { return second.m_states.size() > 30; }));
        // Copied now, as the first player's own map goes with it.
        states = first.m_states;
    }
    const Frame lastFrame = second.m_states.rbegin()->first;
    // More than 30 further frames with only the second player updated show that its session goes
    // on alone.
    EXPECT_TRUE(Wait({&second}, [&] { return second.m_states.rbegin()->first > lastFrame + Frame(30); }));
    EXPECT_TRUE(second.m_network.IsMasterClient());
    int shared = 0;
    // Each player may have recorded frames that the other lacks, so only shared ones are compared.
    // The count makes sure that there were enough of them for the comparison to mean something.
    for (const auto& [frame, state] : second.m_states)
        if (const auto other = states.find(frame); other != states.end())
        {
            EXPECT_EQ(state, other->second);
            ++shared;
        }
    EXPECT_GT(shared, 20);
}

TEST_F(WebsocketRelayTest, HoldsOneRoomAndAddressesItsMessages)
{
    Player player(m_server.Port());
    GenericWebSocket& relay = player.m_network.Relay();
    ASSERT_TRUE(Wait({&player}, [&] { return relay.IsConnected(); }));
    // Leaving a room that was never joined must report failure.
    EXPECT_FALSE(Await(player, relay.LeaveRoom("R1")));
    EXPECT_TRUE(Await(player, relay.JoinRoom("R1")));
    // Joining and leaving R2 must not disturb the session in R1, to which both messages below are
    // still addressed.
    EXPECT_TRUE(Await(player, relay.JoinRoom("R2")));
    EXPECT_TRUE(Await(player, relay.LeaveRoom("R2")));
    EXPECT_TRUE(player.m_session.IsSynced());
    const auto pay = [](Rollback::ByteWriter& writer) { writer.Write('!'); };
    player.m_network.Send(MessageType::HostEvent, {}, pay);
    // No c7 exists, so nobody gets this message, but the relay has noted it before passing it on,
    // which is all the test needs.
    player.m_network.Send(MessageType::HostEvent, "c7", pay);
    EXPECT_TRUE(Await(player, relay.LeaveRoom("R1")));
    EXPECT_FALSE(player.m_session.IsSynced());

    EXPECT_TRUE(Await(player, relay.JoinRoom("R3")));
    EXPECT_TRUE(player.m_session.IsSynced());
    const std::vector<std::string> received = m_server.Stop();
    // The relay is gone, so the player has to notice the lost connection and end its session.
    EXPECT_TRUE(Wait({&player}, [&] { return !player.m_session.IsSynced(); }));
    for (const char* message : {"g:R1:\x06!", "u:c7:R1:\x06!"})
        EXPECT_EQ(std::ranges::count(received, message), 1) << message;
}
