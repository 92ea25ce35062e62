#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/packages/rollback/support/HostedSession.h"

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
    int Substep() const { return int(m_hosted.m_session.CurrentSubstepFrameNumber()); }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    HostedSession<> m_hosted;
    RollbackFramePacer& m_pacer = m_hosted.m_pacer;
};

TEST_F(RollbackFramePacerTest, FollowsTheServersTimeAWindowAtATime)
{
    EXPECT_EQ(UpdateAfter(250), AdvanceFrameResult::Advanced);
    EXPECT_EQ(Substep(), 2);
    EXPECT_EQ(m_pacer.SimFixedTime(), 200);
    EXPECT_EQ(m_pacer.SimTime(), 250);
    EXPECT_EQ(m_pacer.SimDeltaTime(), 250);
    EXPECT_EQ(UpdateAfter(40), AdvanceFrameResult::NoOp);
    EXPECT_EQ(m_pacer.SimTime(), 290);

    UpdateAfter(2000);
    EXPECT_EQ(Substep(), 10);
    UpdateAfter(0);
    EXPECT_EQ(Substep(), 18);

    // A host whose clock is ahead.
    Rollback::ByteWriter anchor(16);
    anchor.Write(std::int64_t(18));
    anchor.Write(m_hosted.m_network.m_serverTime + 130);
    Rollback::ByteReader reader(anchor.Written());
    m_pacer.OnFramePacingSync(reader);
    EXPECT_EQ(UpdateAfter(0), AdvanceFrameResult::NoOp);
    EXPECT_EQ(m_pacer.SimTime(), 1770);
}

// The match would stand still, or race.
TEST_F(RollbackFramePacerTest, AHostMovesTheMatchByTwoSecondsAtMost)
{
    const auto anchorAt = [this](int milliseconds)
    {
        Rollback::ByteWriter anchor(16);
        anchor.Write(std::int64_t(Substep()));
        anchor.Write(m_hosted.m_network.m_serverTime + milliseconds);
        Rollback::ByteReader reader(anchor.Written());
        m_pacer.OnFramePacingSync(reader);
    };
    for (const int milliseconds : {1900, 2200, 1'000'000'000, -1900, -2200, -1'000'000'000})
    {
        SCOPED_TRACE(milliseconds);
        UpdateAfter(10'000);
        m_hosted.m_network.OnMasterClientSwitched();
        UpdateAfter(0);
        const int before = Substep();
        anchorAt(milliseconds);
        UpdateAfter(100);
        const bool isBelieved = std::abs(milliseconds) < 2000;
        EXPECT_EQ(Substep() - before, !isBelieved ? 1 : milliseconds > 0 ? 0 : 8);

        // What the last host said is over with them.
        m_hosted.m_network.OnMasterClientSwitched();
        UpdateAfter(0);
        UpdateAfter(100);
        EXPECT_EQ(Substep() - before, !isBelieved ? 2 : milliseconds > 0 ? 1 : 9);
    }

    // Nor does it help to say so again and again.
    const int before = Substep();
    for (int i = 0; i < 1000; ++i)
    {
        anchorAt(500);
        UpdateAfter(100);
    }
    EXPECT_GT(Substep() - before, 700);
}

TEST_F(RollbackFramePacerTest, DoesNotCatchUpWhatWasSpentWaiting)
{
    UpdateAfter(100);
    m_hosted.Admit("late");
    UpdateAfter(100);
    ASSERT_EQ(Substep(), 2);
    for (int i = 0; i < 20; ++i)
        UpdateAfter(100);
    EXPECT_TRUE(m_pacer.Stalled());
    const int stalledAt = Substep();

    m_hosted.m_network.ReceiveInput("late", Frame(stalledAt), {});
    EXPECT_EQ(UpdateAfter(0), AdvanceFrameResult::Advanced);
    EXPECT_FALSE(m_pacer.Stalled());
    EXPECT_EQ(Substep(), stalledAt + 1);
    UpdateAfter(100);
    EXPECT_EQ(Substep(), stalledAt + 2);
}

TEST(RollbackTime, ConvertsBetweenFramesAndTime)
{
    const RollbackTime time(16, 6);
    EXPECT_EQ(time.FrameNumberToTime(Frame(7)), 672);
    EXPECT_EQ(time.SubStepFrameNumberToTime(SubFrame(7)), 112);
    EXPECT_DOUBLE_EQ(time.FrameNumberToTimeInSeconds(Frame(7)), 0.672);
    EXPECT_EQ(time.SecondsToSubFrameNumber(0.25), SubFrame(15));
    EXPECT_EQ(time.SecondsToFrameNumber(0.25), Frame(2));
}
