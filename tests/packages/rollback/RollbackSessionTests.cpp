/*
 * Drives rollback sessions by hand and checks what comes out: serialised bytes, allocations during
 * a tick, the events told in each frame, and the state a session starts from. Apart from the byte
 * test, which builds a timeline directly, the tests complete a room join, then feed the network or
 * the game, tick, and read the frames that result. The join has to come before the first tick, and
 * a cached room state has to be in place before the join.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/packages/rollback/support/HostedSession.h"
#include "tests/packages/rollback/support/SyncTest.h"
#include "tests/support/Allocations.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rollback;

namespace
{

using Bytes = std::vector<std::uint8_t>;

class RollbackSessionTest : public testing::Test
{
protected:
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

// Builds the timeline that the expected bytes describe. At two sub-steps a frame, sub-step 15 lies
// in frame 7, the newer of the two frames; the queues hold an input for frame 8 and an event for
// frame 9, both still to come. The marker bytes differ, so a swapped field shows up in the
// comparison.
RollbackTimeline MakeTimeline(const RollbackConfig& config)
{
    RollbackTimeline timeline(config);
    timeline.m_frameHistory.m_currentSubstepFrame = SubFrame(15);
    RollbackFrame& oldest = *timeline.m_frameHistory.TryAddNewFrame();
    oldest.m_frameNumber = Frame(6);
    oldest.m_gameStateData.Assign(Bytes{0xAA, 0xBB});
    oldest.m_playerSlots.AddPlayer("p");
    oldest.m_playerInputData[0].m_data.Assign(Bytes{0xC0});
    RollbackFrame& newest = *timeline.m_frameHistory.TryAddNewFrame();
    newest.m_frameNumber = Frame(7);
    newest.m_playerEvents.push_back({PlayerEvent::Add, {"q", {3}, 4, 5, "Q"}});
    newest.m_hostEvent.Assign(Bytes{0xDD});
    newest.m_playerInputData[1].m_predicted = true;
    timeline.m_playerEventQueue.Push(Frame(9), {PlayerEvent::Remove, {"p", {}}});
    timeline.m_playerInputQueues.AddPendingInput(0, Frame(8), Bytes{0xEE, 0xEF});
    return timeline;
}

Bytes Serialise(const RollbackTimeline& timeline)
{
    Rollback::ByteWriter writer(1024);
    timeline.Serialise(writer);
    return {writer.Written().begin(), writer.Written().end()};
}

constexpr RollbackConfig SmallConfig{
    .m_maxPredictionFrames = 3,
    .m_maxPlayerSlots = 2,
    .m_maxGameStateBufferCapacity = 32,
    .m_maxInputStateBufferCapacity = 8,
    .m_substeps = 2};

} // namespace

TEST_F(RollbackSessionTest, TheStateForJoinersHasTheseBytes)
{
    // Numbers have their low byte first, so sub-step 15 is 15, 0, 0, 0. State and inputs follow a
    // two-byte length: 2, 0, 0xAA, 0xBB is the oldest frame's state, and 2, 0, 0xEE, 0xEF the
    // waiting input.
    const Bytes expected = {15, 0, 0,    0,                                                // sub-step
                            6,  0, 0,    0, 2, 0, 0xAA, 0xBB,                              // oldest frame and its state
                            0,  0, 0,    0, 1, 0, 0,    0,    'p', 0xFF, 0xFF, 0xFF, 0x7F, // slot 0
                            0,  0, 0,    0, 0, 0, 0,    0,    0,   0,    0,    0,          // slot 1
                            0,  0, 0,    0, 1, 0, 0xC0, 0,    0,   0,                      // no events, two inputs
                            1,                                                             // one more frame
                            1,  0, 1,    0, 0, 0, 'q',  1,    0,   0,    0,    3,    0,    0, 0,   4,
                            0,  0, 0,    5, 0, 0, 0,    1,    0,   0,    0,    'Q',  0, // q joins
                            1,  0, 0xDD, 0, 0, 0, 1,    0,    0,                        // host event, two inputs
                            9,  0, 0,    0, 1, 9, 0,    0,    0,   1,    1,    0,    0,    0, 'p', 0,
                            0,  0, 0,    0, 0, 0, 0,    0,    0,   0,    0,    0,    0,    0, 0, // p leaves
                            0,  0, 0,    0, 0,                                             // no host events waiting
                            8,  0, 0,    0, 1, 8, 0,    0,    0,   2,    0,    0xEE, 0xEF, // an input for slot 0
                            0,  0, 0,    0, 0};
    EXPECT_EQ(Serialise(MakeTimeline(SmallConfig)), expected);

    Rollback::ByteReader reader(expected);
    EXPECT_EQ(Serialise(RollbackTimeline::Deserialise(reader, SmallConfig)), expected);
    EXPECT_TRUE(reader.Remaining().empty());

    // Each shorter piece has to be refused, from no bytes at all to all but the last one, so no
    // field at the end may be optional.
    for (std::size_t length = 0; length < expected.size(); ++length)
    {
        Rollback::ByteReader cut{std::span(expected).first(length)};
        EXPECT_ANY_THROW(RollbackTimeline::Deserialise(cut, SmallConfig)) << length;
    }

    // Something may wait for the oldest frame, but for none before it.
    for (const Frame frame : {Frame(5), Frame(6)})
    {
        // With 6 as the oldest frame, an entry for frame 5 lies before all that is held and has to
        // throw, while one for frame 6 has to read back.
        RollbackTimeline timeline = MakeTimeline(SmallConfig);
        timeline.m_hostEventQueue.Push(frame, RollbackDataBuffer(8));
        const Bytes bytes = Serialise(timeline);
        Rollback::ByteReader waiting(bytes);
        if (frame < Frame(6))
            EXPECT_THROW(RollbackTimeline::Deserialise(waiting, SmallConfig), std::out_of_range);
        else
            EXPECT_NO_THROW(RollbackTimeline::Deserialise(waiting, SmallConfig));
    }
}

TEST_F(RollbackSessionTest, ASteadyTickAllocatesNothing)
{
    HostedSession hosted;
    hosted.m_network.RoomJoinCompleted();
    hosted.m_session.Tick(true);
    // Makes eight players with the local one. The names are too long for the inline buffer of the
    // usual std::string, so a copy of one would count as an allocation.
    for (int i = 1; i < 8; ++i)
        hosted.Admit("the player with the number " + std::to_string(i));
    hosted.m_game.m_localInput = [](Rollback::ByteWriter& writer) { writer.Write(1); };

    // Every input comes late, and is not what was expected.
    std::size_t allocations = 0;
    for (std::uint8_t i = 0; i < 200; ++i)
    {
        const std::size_t before = CountAllocations();
        // Five frames back is the oldest frame still held, as the end shows with 201 and 196. The
        // first rounds reach back before the start: 1 - 5 = -4.
        const Frame late = hosted.m_session.CurrentFrameNumber() - Frame(5);
        for (std::size_t player = 1; player < 8; ++player)
            hosted.m_network.ReceiveInput(hosted.m_network.m_players[player], late, std::span(&i, 1));
        hosted.m_session.Tick(true);
        // The first 51 rounds go uncounted, so that containers can reach the size they keep.
        // Rounds 51 to 199 must add nothing, neither in the tick nor while the inputs arrive.
        if (i > 50)
            allocations += CountAllocations() - before;
    }
    EXPECT_EQ(hosted.m_session.CurrentFrameNumber(), Frame(201));
    EXPECT_EQ(hosted.m_session.OldestFrame()->m_frameNumber, Frame(196));
    EXPECT_EQ(allocations, 0U);
}

// What the host tells the others about a player who is not in the session at first, or is.
TEST_F(RollbackSessionTest, JoinsAndLeavesCancelOutOnlyBeforeTheyAreTold)
{
    // Each case says whether p is playing, what then happens between two ticks, and what each of
    // the next four frames tells, with a dot for nothing. For a playing p, "-+-" tells one leave,
    // as the join and the second leave cancel out; "-+" tells both, one frame after the other,
    // because a leave is not undone by a join.
    const struct
    {
        bool m_isPlaying;
        std::string m_happens;
        std::string m_told; // By frame.
    } cases[] = {{false, "+", "+..."},  {false, "++", "+..."}, {false, "+-", "...."}, {false, "-", "...."},
                 {true, "+", "...."},   {true, "-", "-..."},   {true, "--", "-..."},  {true, "-+", "-+.."},
                 {true, "-+-", "-..."}, {true, "-+-+", "-+.."}};
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.m_happens);
        HostedSession hosted;
        hosted.m_network.RoomJoinCompleted();
        hosted.m_session.Tick(true);
        if (test.m_isPlaying)
            hosted.Admit("p");
        // Puts the join of p into a frame before the case begins, so that it counts as told and
        // stays out of the result.
        hosted.m_session.Tick(true);

        for (const char happening : test.m_happens)
            if (happening == '+')
                hosted.Admit("p");
            else
                hosted.m_network.RemovePlayer("p");
        std::string told;
        for (int i = 0; i < 4; ++i)
        {
            hosted.m_session.Tick(true);
            const auto& events = hosted.m_session.NewestFrame()->m_playerEvents;
            told += events.empty() ? '.' : events.front().m_event == PlayerEvent::Add ? '+' : '-';
        }
        EXPECT_EQ(told, test.m_told);
    }
}

TEST_F(RollbackSessionTest, ASessionStartsFromTheRoomsStateIfThatCanBeRead)
{
    Rollback::ByteWriter state(4096);
    {
        HostedSession earlier;
        earlier.m_network.RoomJoinCompleted();
        for (int i = 0; i < 10; ++i)
        {
            if (i == 5)
                earlier.Admit("friend");
            earlier.m_session.Tick(true);
        }
        earlier.m_session.WriteSessionSyncData(state);
    }

    HostedSession hosted;
    // Must be set before the join completes: the session is at frame 10 right after it, without a
    // tick.
    hosted.m_network.m_cachedGameState.emplace(state.Written().begin(), state.Written().end());
    hosted.m_network.RoomJoinCompleted();
    EXPECT_EQ(hosted.m_session.CurrentFrameNumber(), Frame(10));
    EXPECT_EQ(hosted.m_session.NewestFrame()->GetPlayerSlotState(0), RollbackFrame::PlayerSlotState::Retained);
    // The slots are as saved until this tick settles them against the room: the local player is
    // there and rejoins, "friend" is not and leaves.
    hosted.m_session.Tick(true);
    EXPECT_EQ(hosted.m_session.NewestFrame()->GetPlayerSlotState(0), RollbackFrame::PlayerSlotState::JustRejoined);
    EXPECT_EQ(hosted.m_session.NewestFrame()->GetPlayerSlotState(1), RollbackFrame::PlayerSlotState::JustLeft);
    hosted.Admit("friend"); // In the slot that they had.
    hosted.m_session.Tick(true);
    hosted.m_session.Tick(true);
    EXPECT_EQ(hosted.m_session.NewestFrame()->m_playerSlots[1], "friend");

    for (const int known : {4, 15}) // Others have played on while this peer was away, or it was there the longest.
    {
        HostedSession back;
        back.m_network.RoomJoinCompleted();
        for (int i = 0; i < known; ++i)
            back.m_session.Tick(true);
        back.m_session.EndSession();
        back.m_network.m_cachedGameState.emplace(state.Written().begin(), state.Written().end());
        back.m_network.RoomJoinCompleted();
        // The later state wins. A peer that knows 4 frames takes over the room's frame 10, one
        // that knows 15 keeps its own, and the next tick leads to 11 or 16.
        const Frame last(std::max(known, 10));
        EXPECT_EQ(back.m_session.CurrentFrameNumber(), last);
        EXPECT_FALSE(back.m_session.HasMissed(last + Frame(2))); // Nobody stops at the very same time.
        EXPECT_TRUE(back.m_session.HasMissed(last + Frame(100)));
        back.m_session.Tick(true);
        EXPECT_EQ(back.m_session.CurrentFrameNumber(), Frame(std::max(known, 10) + 1));
    }

    for (const bool isOver : {false, true}) // Or it lacks a byte.
    {
        HostedSession fresh;
        fresh.m_game.m_isOver = isOver;
        // The negated flag counts as 1 or 0, so the last byte is dropped just when the match is
        // not over. Each round thus has a single reason to refuse the state and start at frame 0.
        fresh.m_network.m_cachedGameState.emplace(state.Written().begin(), state.Written().end() - !isOver);
        fresh.m_network.RoomJoinCompleted();
        EXPECT_TRUE(fresh.m_session.IsSynced());
        EXPECT_EQ(fresh.m_session.CurrentFrameNumber(), Frame(0));
        EXPECT_FALSE(fresh.m_session.HasMissed(Frame(100))); // That was another match.
    }
    EXPECT_TRUE(m_console.Contains("The room's cached state can't be used"));
}

TEST_F(RollbackSessionTest, ASubstepIsSimulatedAtEachTick)
{
    HostedSession hosted({.m_substeps = 4});
    hosted.m_network.RoomJoinCompleted();
    for (int substep = 1; substep < 20; ++substep)
    {
        // Tick(false) must leave the session where it is, so each round adds one sub-step. At four
        // a frame, sub-step 7 still belongs to frame 1 and sub-step 8 begins frame 2.
        EXPECT_EQ(hosted.m_session.Tick(false), AdvanceFrameResult::NoOp);
        EXPECT_EQ(hosted.m_session.Tick(true), AdvanceFrameResult::Advanced);
        EXPECT_EQ(hosted.m_session.CurrentSubstepFrameNumber(), SubFrame(substep));
        EXPECT_EQ(hosted.m_session.CurrentFrameNumber(), Frame(substep / 4));
    }
}

TEST_F(RollbackSessionTest, TheSyncTestNamesWhatASimulatorForgetsToSave)
{
    // While m_forgets is set, a running count goes into a position. The count is not part of the
    // saved state, so simulating a frame twice adds two different numbers.
    struct Forgetful : ToySimulation
    {
        using ToySimulation::ToySimulation;
        void AdvanceFrame(const RollbackFrame& frame, SubFrame substep) override
        {
            ToySimulation::AdvanceFrame(frame, substep);
            m_positions[1] += m_forgets ? ++m_steps : 0;
        }
        bool m_forgets = false;
        int m_steps = 0;
    };
    HostedSession<Forgetful> hosted;
    hosted.m_network.RoomJoinCompleted();
    for (int i = 0; i < 10; ++i)
        hosted.m_session.Tick(true);
    EXPECT_EQ(FindDivergence(hosted.m_session, hosted.m_game), "");
    hosted.m_game.m_forgets = true;
    hosted.m_session.Tick(true);
    // The eleventh tick adds 1 to the position, and its repetition adds a higher number. The state
    // saved for frame 11 still agrees; the one after it, counted as frame 12, is the first to
    // differ.
    EXPECT_EQ(FindDivergence(hosted.m_session, hosted.m_game), "Frame 12: position[1] at byte 0");
}

TEST_F(RollbackSessionTest, NoMessageDoesHarm)
{
    // Differs from run to run. The trace prints it with a failure, and putting that number here
    // repeats the run.
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);

    // Real messages to start from.
    HostedSession host(SmallConfig, 50);
    host.m_network.m_keepsSent = true;
    host.m_game.m_hostEvent = [&](Rollback::ByteWriter& writer) { writer.Write(random()); };
    host.m_network.RoomJoinCompleted();
    for (int i = 0; i < 4; ++i)
    {
        host.m_network.m_serverTime += 100;
        host.m_pacer.Update();
        if (i == 1)
            host.Admit("other");
    }
    const std::vector<Bytes> messages = host.m_network.m_sent;
    host.m_network.m_keepsSent = false;

    for (int i = 0; i < 200; ++i)
    {
        HostedSession peer(SmallConfig, 50);
        peer.m_network.m_isHost = random() % 4 == 0;
        peer.m_network.m_players.push_back("host");
        peer.m_network.RoomJoinCompleted();
        for (int j = 0; j < 30; ++j)
        {
            Bytes message = messages[random() % messages.size()];
            // Up to three bytes change. Two out of three new values lie between 0 and 3, which
            // pass more easily as a count or a flag than arbitrary ones and so get further into
            // the reading.
            for (unsigned changes = random() % 4; changes > 0; --changes)
                message[random() % message.size()] = std::uint8_t(random() % 3 == 0 ? random() : random() % 4);
            // Has to come after the changes: the new length may be 0, and the choice of a byte
            // above divides by the length. Bytes that are added are zero.
            if (random() % 8 == 0)
                message.resize(random() % (2 * message.size()));
            EXPECT_NO_THROW(peer.m_network.OnMessageReceived(
                random() % 4 == 0 ? "other" : "host", random() % 4 > 0, random() % 2 == 0, message));
            // An update after each message makes the peer act on what it has taken in, since a bad
            // value may pass the reading and fail only when it is used.
            peer.m_network.m_serverTime += 20;
            EXPECT_NO_THROW(peer.m_pacer.Update());
        }
    }
}

TEST_F(RollbackSessionTest, AJoinerIsNotAskedForEver)
{
    HostedSession hosted;
    hosted.m_network.RoomJoinCompleted();
    hosted.m_session.Tick(true);
    hosted.m_network.m_keepsSent = true;
    hosted.m_network.m_players.push_back("p");
    hosted.m_network.AddPlayer("p");
    const Bytes wrong{std::uint8_t(MessageType::HandshakeRespond), 0, 0, 0, 0};
    for (int i = 0; i < 100; ++i)
        hosted.m_network.OnMessageReceived("p", false, false, wrong);
    // More than two messages show that the host asks again after a wrong answer, fewer than 20
    // that it gives up long before the hundredth. There is no tick in the loop, so frames add
    // nothing to the count.
    EXPECT_GT(hosted.m_network.m_sent.size(), 2U);
    EXPECT_LT(hosted.m_network.m_sent.size(), 20U);
}
