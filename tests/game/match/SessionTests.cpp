/*
 * Runs several complete simulations against one simulated room and checks that they agree on
 * confirmed frames. Each peer services its network, queues random actions and updates its
 * simulation, while the session's recorder callback stores a hash per confirmed frame. After play,
 * the hashes are compared across peers by frame number. One test covers a late arrival and a
 * departure, the other a participant that sends made-up inputs beside its real ones.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "packages/rollback/IFrameRecorder.h"
#include "tests/game/match/support/TestMatch.h"
#include "tests/packages/rollback/support/SyncTest.h"
#include "tests/packages/rollback/support/TestRoom.h"

#include <gtest/gtest.h>

using namespace Game;

namespace
{

// One device in the room, with a player who shoots at random, and what it knows for certain.
class Peer : public Rollback::IFrameRecorder
{
public:
    // The id seeds the player's choices and spreads the latency: ids 100 to 103 get delays of 20,
    // 35, 50 and 65. Recording starts only after Initialise, since it needs the session.
    Peer(Rollback::TestRoom& room, int id)
        : m_random(unsigned(id)),
          m_network(room, std::to_string(id)),
          m_simulation(ShippedContent(), m_rules, m_bots, m_localGame, TestConfig)
    {
        m_localGame.m_localPlayer.SignIn(PlayerId(id), "Player " + std::to_string(id));
        m_network.m_delay = 20 + 15 * (id % 4);
        m_network.m_jitter = 40;
        m_simulation.Initialise(m_network, TestConfig.m_maxPlayerSlots);
        m_simulation.Session()->StartRecordingSession(*this);
    }

    // The network is serviced before the simulation is read, and an action has to be queued before
    // the simulation's update. A failed assertion here leaves only this call, so the caller's loop
    // goes on.
    void Update()
    {
        m_network.Service();
        const GameState& state = m_simulation.State();
        if (m_simulation.Session()->IsSynced())
        {
            // The slot can be negative while the newest frame doesn't hold this player yet, so it
            // is checked before it indexes the humans.
            const int slot = m_simulation.Session()->NewestFrame()->m_playerSlots.IndexOf(m_network.LocalPlayer());
            const Ball* ball = m_simulation.LocalBall();
            if (state.m_phase == GamePhase::Loading && slot >= 0 &&
                !state.m_players.Humans()[std::size_t(slot)].m_isReady)
                m_simulation.QueueAction({.m_type = PlayerInput::InputType::Ready});
            else if (const auto action = ball ? RandomAction(m_random, *ball) : std::nullopt)
                m_simulation.QueueAction(*action);
        }
        m_simulation.Update();
        // The comparison is made on about one update in 16, and only while synced.
        if (m_simulation.Session()->IsSynced() && m_random() % 16 == 0)
        {
            ASSERT_EQ(FindDivergence(*m_simulation.Session(), m_simulation), "") << m_network.LocalPlayer();
        }
    }

    void OnSessionStarted(Frame) override {}
    void OnSessionEnded() override {}
    void RecordFrames(const Rollback::RollbackHistory& history, int start, int end) override
    {
        if (end == history.End()) // The session ends here, and its last frames aren't certain.
            return;
        // The end is exclusive. Hashes are keyed by frame number rather than by history index, so
        // peers that joined at different times can still be compared.
        for (int i = start; i < end; ++i)
        {
            const auto state = history[i].m_gameStateData.Bytes();
            m_hashes[history[i].m_frameNumber] =
                std::hash<std::string_view>()({reinterpret_cast<const char*>(state.data()), state.size()});
        }
    }

    // Members are built in this order and destroyed in reverse, so the network, rules, bots and
    // local game exist before the simulation that is given them, and outlast it.
    std::mt19937 m_random;
    Rollback::TestNetwork m_network;
    TestRules m_rules;
    TestBots m_bots;
    TestLocalGame m_localGame;
    RIROSimulation m_simulation;
    std::map<Frame, std::size_t> m_hashes; // Of the confirmed frames' states.
};

// The first peer holding a frame sets the expected hash, because emplace returns the existing
// entry when the key is taken. A frame known to one peer alone passes, and so do empty maps, so
// callers check separately that enough was recorded.
void ExpectSameGame(const std::vector<std::unique_ptr<Peer>>& peers)
{
    std::map<Frame, std::size_t> hashes;
    for (const auto& peer : peers)
        for (const auto& [frame, hash] : peer->m_hashes)
            ASSERT_EQ(hashes.emplace(frame, hash).first->second, hash)
                << "frame " << int(frame) << " of " << peer->m_network.LocalPlayer();
}

// Somebody comes late, and the host goes away during play.
TEST(MatchSession, PeersAgreeOnEveryConfirmedFrame)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;

    const unsigned seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    Rollback::TestRoom room(seed);
    std::vector<std::unique_ptr<Peer>> peers;
    for (int id = 100; id < 104; ++id)
        peers.push_back(std::make_unique<Peer>(room, id));
    // Advances the room in steps of 10 until peer 1 has completed enough levels and is in the
    // wanted phase, giving up after 60,000 steps. Peer 1 is the reference because peer 0 leaves
    // midway. Peer 2 updates on even steps only, so every 20 units of room time.
    const auto play = [&](int levels, GamePhase phase)
    {
        const GameState& state = peers[1]->m_simulation.State();
        for (int i = 0; i < 60'000 && (state.m_totalCompletedLevels < levels || state.m_phase != phase); ++i)
        {
            room.Advance(10);
            for (const auto& peer : peers)
                if (i % 2 == 0 || peer != peers[2]) // One device is slower.
                    peer->Update();
        }
        ASSERT_EQ(state.m_phase, phase);
    };

    for (int i = 0; i < 3; ++i)
        room.Join(peers[std::size_t(i)]->m_network);
    play(0, GamePhase::Toy);
    room.Join(peers[3]->m_network);
    play(1, GamePhase::Toy);
    peers[0]->m_network.Disconnect();
    play(2, GamePhase::Toy);
    // Id 100 belongs to peer 0, which has just left. The latecomer is asked, so it too must have
    // seen the player become a bot that keeps the name.
    const PlayerState* replaced = peers[3]->m_simulation.State().m_players.TryGetPlayerState(PlayerId(100));
    ASSERT_TRUE(replaced);
    EXPECT_TRUE(replaced->m_isBot);
    EXPECT_EQ(replaced->m_botPersonae.m_name, "Player 100");

    play(4, GamePhase::Results);

    ExpectSameGame(peers);
    // Agreement alone would also hold for a peer that stopped recording early. If peer 1's last
    // frame is 5000, the others must have got past 4950. Peer 0 is left out since it disconnected.
    const Frame last = peers[1]->m_hashes.rbegin()->first;
    for (int i = 1; i < 4; ++i)
        EXPECT_GT(peers[std::size_t(i)]->m_hashes.rbegin()->first, last - Frame(50));
}

// Says what it likes, beside what its own game sends.
class Cheat : public Peer
{
public:
    using Peer::Peer;

    // Writes inputs straight to the network, past the simulation's own queue. Kind 0 covers 16
    // frames in a row, from 8 before the current one to 7 after. Kind 1 is a flood of up to 299
    // inputs, and the other kinds send one to three, starting between 4 frames back and 19 ahead.
    void SendInputs()
    {
        const Frame now = m_simulation.Session()->CurrentFrameNumber();
        const int kind = int(m_random() % 8);
        const int first = kind == 0 ? -8 : int(m_random() % 24) - 4;
        const int count = kind == 0 ? 16 : kind == 1 ? int(m_random() % 300) : 1 + int(m_random() % 3);
        for (int i = 0; i < count; ++i)
            m_network.Send(
                Rollback::MessageType::InputUpdate, {},
                [&](ByteWriter& writer)
                {
                    writer.Write(now + Frame(first + i));
                    MakeInput().SaveInputState(writer);
                });
    }

private:
    PlayerInput MakeInput()
    {
        // Goal is listed twice, so it is drawn half the time.
        constexpr PlayerInput::InputType Types[] = {
            PlayerInput::InputType::Goal, PlayerInput::InputType::Goal, PlayerInput::InputType::Hit,
            PlayerInput::InputType::Correction};
        PlayerInput input;
        input.m_type = Types[m_random() % std::size(Types)];
        // The offset runs from -500 to 99, so most inputs claim a moment in the past, whatever
        // frame they are sent for.
        input.m_subFrame = m_simulation.Session()->CurrentSubstepFrameNumber() + SubFrame(int(m_random() % 600) - 500);
        input.m_position = {float(m_random() % 20) - 10, 1, float(m_random() % 20) - 10};
        input.m_velocity = {float(m_random() % 100), 0, float(m_random() % 100)};
        return input;
    }
};

// Three honest players, of whom one comes and goes. The cheat returns whenever it was thrown out.
void PlayWithCheat(unsigned seed)
{
    // This generator decides latencies and who comes and goes, while the peers' own choices are
    // seeded by their ids.
    std::mt19937 random(seed);
    Rollback::TestRoom room(seed);
    std::vector<std::unique_ptr<Peer>> peers;
    for (int id = 100; id < 103; ++id)
        peers.push_back(std::make_unique<Peer>(room, id));
    Cheat cheat(room, 103);
    // The cheat isn't in this list, so it keeps the latency from its constructor, and its hashes
    // are not compared at the end.
    for (const auto& peer : peers)
    {
        peer->m_network.m_delay = int(random() % 200);
        peer->m_network.m_jitter = 1 + int(random() % 100);
    }
    room.Join(peers[0]->m_network);
    room.Advance(1000);
    room.Join(peers[1]->m_network);

    for (int i = 0; i < 2500; ++i)
    {
        room.Advance(20);
        for (const auto& peer : peers)
            peer->Update();
        cheat.Update();
        if (cheat.m_simulation.Session()->IsSynced() && random() % 10 == 0)
            cheat.SendInputs();
        if (!cheat.m_network.IsConnected() && random() % 50 == 0)
            room.Join(cheat.m_network);
        // The guest hasn't joined yet when the loop begins, so its first toggle brings it in.
        Rollback::TestNetwork& guest = peers[2]->m_network;
        if (random() % 100 == 0)
            guest.IsConnected() ? guest.Disconnect() : room.Join(guest);
    }
    ExpectSameGame(peers);
    // No honest player may be accused. An empty list passes this too, so the next check requires
    // that peer 0 caught somebody.
    for (const auto& peer : peers)
        EXPECT_TRUE(
            std::ranges::all_of(peer->m_network.m_cheats, [](const std::string& player) { return player == "103"; }));
    EXPECT_FALSE(peers[0]->m_network.m_cheats.empty());
    // These two stay for the whole match, so they must have confirmed a good number of frames. The
    // guest may have been away too long for such a minimum.
    for (int i : {0, 1})
        EXPECT_GT(peers[std::size_t(i)]->m_hashes.size(), 300U) << i;
}

TEST(MatchSession, ACheatDoesntSplitTheOthers)
{
    // A failure names its seed. Run that one alone, or more matches than here, by these variables.
    const char* seedText = std::getenv("CHEAT_SEED");
    const char* countText = std::getenv("CHEAT_MATCHES");
    const unsigned first = seedText ? unsigned(std::atoi(seedText)) : std::random_device()() % 1'000'000;
    // CHEAT_SEED=42 alone plays just seed 42, and with CHEAT_MATCHES=10 it plays 42 to 51. With
    // neither set, five seeds follow a random start.
    const unsigned count = countText ? unsigned(std::atoi(countText)) : seedText ? 1 : 5;
    // Stopping at the first failure keeps the failing seed the last one played. Comparing with !=
    // still ends correctly if the unsigned seed wraps round.
    for (unsigned seed = first; seed != first + count && !testing::Test::HasFailure(); ++seed)
    {
        SCOPED_TRACE("CHEAT_SEED=" + std::to_string(seed));
        // Each match gets a new application and virtual clock, which outlive the peers because
        // those are local to the call below.
        Engine::Application application({.m_clock = std::make_shared<Engine::VirtualClockSource>()});
        const Engine::Context::Scope current(application.GetContext());
        const Engine::ConsoleCapture console;
        PlayWithCheat(seed);
    }
}

} // namespace
