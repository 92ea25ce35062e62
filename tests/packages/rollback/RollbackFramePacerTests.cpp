/*
 * Moves the server's time by hand and checks how many sub-steps the frame pacer runs for it.
 * UpdateAfter adds milliseconds and updates once; AnchorIn hands the pacer a host's message that
 * ties the present sub-step to a moment. The tests cover steady running, hosts that name absurd
 * moments, another server's time and catching up after a stall. A sub-step lasts 100 ms in them.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/packages/rollback/support/HostedSession.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rollback;

class RollbackFramePacerTest : public testing::Test
{
protected:
    RollbackFramePacerTest()
    {
        m_hosted.m_network.RoomJoinCompleted();
        m_hosted.m_pacer.Update();
    }

    AdvanceFrameResult UpdateAfter(int milliseconds)
    {
        m_hosted.m_network.m_serverTime += milliseconds;
        return m_hosted.m_pacer.Update();
    }
    // The host says that the present sub-step begins then.
    void AnchorIn(int milliseconds)
    {
        Rollback::ByteWriter anchor(16);
        anchor.Write(std::int64_t(Substep()));
        anchor.Write(m_hosted.m_network.m_serverTime + milliseconds);
        Rollback::ByteReader reader(anchor.Written());
        m_pacer.OnFramePacingSync(reader);
    }
    int Substep() const { return int(m_hosted.m_session.CurrentSubstepFrameNumber()); }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    HostedSession<> m_hosted;
    RollbackFramePacer& m_pacer = m_hosted.m_pacer;
};

TEST_F(RollbackFramePacerTest, FollowsTheServersTimeAWindowAtATime)
{
    // 250 ms hold two sub-steps with 50 ms left over; with 40 more, the third is still 10 ms away.
    EXPECT_EQ(UpdateAfter(250), AdvanceFrameResult::Advanced);
    EXPECT_EQ(Substep(), 2);
    EXPECT_EQ(m_pacer.SimFixedTime(), 200);
    EXPECT_EQ(m_pacer.SimTime(), 250);
    EXPECT_EQ(m_pacer.SimDeltaTime(), 250);
    EXPECT_EQ(UpdateAfter(40), AdvanceFrameResult::NoOp);
    EXPECT_EQ(m_pacer.SimTime(), 290);

    // 2290 ms have room for 22 sub-steps, but one update runs 8 at most: 2 becomes 10, and then
    // 18.
    UpdateAfter(2000);
    EXPECT_EQ(Substep(), 10);
    UpdateAfter(0);
    EXPECT_EQ(Substep(), 18);

    AnchorIn(130); // A host whose clock is ahead.
    EXPECT_EQ(UpdateAfter(0), AdvanceFrameResult::NoOp);
    // Sub-step 18 begins in 130 ms, so the time is 18 * 100 - 130 = 1770.
    EXPECT_EQ(m_pacer.SimTime(), 1770);
}

// It would stand still, or race.
TEST_F(RollbackFramePacerTest, TheMatchKeepsToTheServersTimeWhateverAHostSays)
{
    constexpr int Step = 50;
    constexpr int Window = 20'000 / Step;

    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    for (const int lean : {500, -500, 1'000'000'000, -1'000'000'000, 0})
    {
        SCOPED_TRACE(lean);
        std::vector<int> substeps;
        for (int i = 0; i < 3 * Window; ++i)
        {
            AnchorIn(lean != 0 ? lean : int(random() % 10'000) - 5000);
            if (random() % 100 == 0)
                m_hosted.m_network.OnMasterClientSwitched();
            UpdateAfter(Step);
            substeps.push_back(Substep());
            // The first window after a new lean is left to settle. From then on the last 400
            // updates, 20 s, have to hold 200 sub-steps, give or take 20.
            if (i >= Window)
            {
                ASSERT_NEAR(100 * (Substep() - substeps[std::size_t(i - Window)]), 20'000, 2000) << i;
            }
        }
    }
}

TEST_F(RollbackFramePacerTest, AnotherServersTimeBeginsAnew)
{
    UpdateAfter(1'000'000);
    m_hosted.m_network.OnDisconnected();
    m_hosted.m_network.m_serverTime = 100;
    m_hosted.m_network.RoomJoinCompleted();
    UpdateAfter(0);
    const int before = Substep();
    AnchorIn(-700);
    UpdateAfter(0);
    // 700 ms ago means 7 sub-steps, few enough for one update.
    EXPECT_EQ(Substep(), before + 7);
}

TEST_F(RollbackFramePacerTest, CatchesUpByAndByWhatWasSpentWaiting)
{
    UpdateAfter(100);
    m_hosted.Admit("late");
    UpdateAfter(100);
    ASSERT_EQ(Substep(), 2);
    for (int i = 0; i < 50; ++i)
        UpdateAfter(100);
    EXPECT_TRUE(m_pacer.Stalled());
    const int stalledAt = Substep();

    // Frames and sub-steps have the same numbers here, as a frame has one sub-step.
    m_hosted.m_network.ReceiveInput("late", Frame(stalledAt), {});
    EXPECT_EQ(UpdateAfter(0), AdvanceFrameResult::Advanced);
    EXPECT_FALSE(m_pacer.Stalled());
    EXPECT_EQ(Substep(), stalledAt + 1);
    UpdateAfter(100);
    EXPECT_EQ(Substep(), stalledAt + 2);

    for (int frame = 2; frame < 42; ++frame)
    {
        m_hosted.m_network.ReceiveInput("late", Frame(stalledAt + frame), {});
        UpdateAfter(100);
    }
    // At the plain pace the 40 updates would end at stalledAt + 42. About 8 more are made up, one
    // in every five updates.
    EXPECT_NEAR(Substep(), stalledAt + 42 + 8, 1);
}

TEST(RollbackTime, ConvertsBetweenFramesAndTime)
{
    // A frame is 6 * 16 = 96 ms, so 7 frames are 672 ms. The way back rounds down: 250 / 16 = 15.6
    // gives 15, and 250 / 96 = 2.6 gives 2.
    const RollbackTime time(16, 6);
    EXPECT_EQ(time.FrameNumberToTime(Frame(7)), 672);
    EXPECT_EQ(time.SubStepFrameNumberToTime(SubFrame(7)), 112);
    EXPECT_DOUBLE_EQ(time.FrameNumberToTimeInSeconds(Frame(7)), 0.672);
    EXPECT_EQ(time.SecondsToSubFrameNumber(0.25), SubFrame(15));
    EXPECT_EQ(time.SecondsToFrameNumber(0.25), Frame(2));
}
