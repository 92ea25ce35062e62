/*
 * Checks how simulated events become calls to listeners when sub-steps are simulated again. Sounds
 * are queued under a current sub-step, and processing then triggers, cancels or confirms them. The
 * listeners write each call into one string: "+id@sub-step:type" for a trigger, "-id" for a
 * cancellation, "=id" for a confirmation.
 */
#include "engine/text/Format.h"
#include "packages/rollback/SimulationEventHandler.h"

#include <gtest/gtest.h>

using namespace Rollback;

namespace
{

struct Sound
{
    int m_type;
    float m_position; // A correction may move it.
    bool operator==(const Sound& other) const { return m_type == other.m_type; }
};

class SimulationEventHandlerTest : public testing::Test
{
protected:
    SimulationEventHandlerTest()
    {
        m_handler.EventTriggered<Sound>().Add(
            [this](int id, SubFrame substep, const Sound& sound)
            { Engine::AppendFormat(m_calls, "+{0}@{1}:{2} ", id, substep, sound.m_type); });
        m_handler.EventCancelled().Add([this](int id) { Engine::AppendFormat(m_calls, "-{0} ", id); });
        m_handler.EventConfirmed().Add([this](int id) { Engine::AppendFormat(m_calls, "={0} ", id); });
    }

    // Empties the record as well, so each expectation sees only the calls since the last one.
    std::string Calls() { return std::exchange(m_calls, {}); }

    void Simulate(SubFrame substep, const std::vector<int>& sounds)
    {
        m_handler.SetCurrentSubstepFrameNumber(substep);
        // The position is new each time, so a repeated sound is recognised by its type alone.
        for (const int sound : sounds)
            m_handler.QueueEvent(Sound{sound, float(m_moved++)});
    }

    SimulationEventHandler m_handler;
    std::string m_calls;
    int m_moved = 0;
};

} // namespace

TEST_F(SimulationEventHandlerTest, EachEventIsTriggeredOnceAndThenConfirmedOrCancelledUnderItsFirstId)
{
    // Ids count up from 0 as sounds are queued. The second sound 1 uses up id 1 but is not
    // triggered, as it equals the first in the same sub-step.
    Simulate(SubFrame(10), {1, 1, 2});
    EXPECT_EQ(Calls(), "");
    m_handler.ProcessAndDispatchEvents(SubFrame(10), std::nullopt);
    EXPECT_EQ(Calls(), "+0@10:1 +2@10:2 ");
    Simulate(SubFrame(11), {1});
    m_handler.ProcessAndDispatchEvents(SubFrame(10), std::nullopt);
    EXPECT_EQ(Calls(), "+3@11:1 ");

    // Corrected from 11 on: sub-step 10 was not simulated again, and stays.
    Simulate(SubFrame(11), {1, 3});
    Simulate(SubFrame(12), {4});
    m_handler.ProcessAndDispatchEvents(SubFrame(10), SubFrame(11));
    EXPECT_EQ(Calls(), "+5@11:3 +6@12:4 ");

    // Corrected from 10 on, where sound 2 is not made any more, and final up to 11 in the same tick.
    Simulate(SubFrame(10), {1});
    Simulate(SubFrame(11), {1, 3});
    Simulate(SubFrame(12), {});
    // The first argument is the first sub-step that is not final yet: 10 and 11 are confirmed
    // here, and 12 is not. Sound 4 goes because sub-step 12 was repeated without it.
    m_handler.ProcessAndDispatchEvents(SubFrame(12), SubFrame(10));
    EXPECT_EQ(Calls(), "-2 -6 =0 =3 =5 ");
    m_handler.ProcessAndDispatchEvents(SubFrame(99), std::nullopt);
    EXPECT_EQ(Calls(), "");
}

TEST_F(SimulationEventHandlerTest, ResetEndsWhatWasTriggeredAndDropsTheRest)
{
    for (const bool cancel : {true, false})
    {
        Simulate(SubFrame(1), {1});
        m_handler.ProcessAndDispatchEvents(SubFrame(0), std::nullopt);
        Simulate(SubFrame(2), {2});
        Calls();
        m_handler.Reset(cancel);
        // Ids go on after a reset: the first round uses 0 and 1, so the second one triggers 2. The
        // sound queued last was not triggered, so its end is not told.
        EXPECT_EQ(Calls(), cancel ? "-0 " : "=2 ");
        m_handler.ProcessAndDispatchEvents(SubFrame(99), SubFrame(0));
        EXPECT_EQ(Calls(), "");
    }
}
