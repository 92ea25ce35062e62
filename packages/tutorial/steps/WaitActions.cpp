/*
 * Makes the tutorial wait for a point in the frame, a number of frames, a time or a condition.
 * Each routine yields until its wait is over and then just ends, and ACoroutineAction reports the
 * step as finished after that. A wait that is over from the start yields nothing.
 */
#include "packages/tutorial/steps/WaitActions.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<SimpleCoroutineAction> s_simple;
const Engine::RegisteredType<WaitForFramesAction> s_frames;
const Engine::RegisteredType<WaitForSecondsAction> s_seconds;
const Engine::RegisteredType<WaitForConditionAction> s_condition;
} // namespace

Engine::Routine SimpleCoroutineAction::PerformRoutine(TutorialManager& /*manager*/)
{
    if (m_type == CoroutineTypes::WaitForEndOfFrame)
        co_yield Engine::FramePhase::EndOfFrame;
    else if (m_type == CoroutineTypes::WaitForNextFrame)
        co_yield nullptr;
}

Engine::Routine WaitForFramesAction::PerformRoutine(TutorialManager& /*manager*/)
{
    // A count of 3 yields three times; 0 or less doesn't yield.
    for (int frame = 0; frame < m_frames; ++frame)
        co_yield nullptr;
}

Engine::Routine WaitForSecondsAction::PerformRoutine(TutorialManager& /*manager*/)
{
    const Engine::Clock& clock = Engine::Clock::Current();
    // Reads the chosen clock afresh at each call. What it refers to lives in the coroutine, so it
    // stays valid across the yields.
    const auto now = [&] { return m_realtime ? clock.UnscaledTime() : clock.Time(); };
    // A fixed end, so frame lengths don't add up to an error: begun at 10 with 2.5 seconds, it
    // ends in the first frame whose time is 12.5 or more.
    const double end = now() + double(m_duration);
    while (now() < end)
        co_yield nullptr;
}

Engine::Routine WaitForConditionAction::PerformRoutine(TutorialManager& manager)
{
    // Asked before the first yield, then once a frame.
    while (!m_condition->IsConditionMet(manager))
        co_yield nullptr;
}

void SimpleCoroutineAction::Describe(Engine::TypeBuilder<SimpleCoroutineAction>& type)
{
    // Names ATutorialAction as the base because ACoroutineAction, which lies between, has no
    // Describe of its own.
    type.Base<ATutorialAction>();
    type.Fields<&SimpleCoroutineAction::m_type>();
}

void WaitForFramesAction::Describe(Engine::TypeBuilder<WaitForFramesAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&WaitForFramesAction::m_frames>();
}

void WaitForSecondsAction::Describe(Engine::TypeBuilder<WaitForSecondsAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&WaitForSecondsAction::m_duration, &WaitForSecondsAction::m_realtime>();
}

void WaitForConditionAction::Describe(Engine::TypeBuilder<WaitForConditionAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&WaitForConditionAction::m_condition>();
}

} // namespace Tutorial
