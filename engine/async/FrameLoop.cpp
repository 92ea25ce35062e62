/*
 * Suspends tasks and resumes them at fixed points of a frame. Awaiting a FrameWait puts a plain
 * pointer to it into the list of its phase. Run raises that phase's callbacks, tests the listed
 * conditions and resumes the due tasks, where await_resume throws whatever cut the wait short. The
 * wait lives in the suspended coroutine, so its destructor must clear the pointer.
 */
#include "engine/async/FrameLoop.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine
{

namespace
{
const ApplicationState<FrameLoop> s_loop;

bool Always()
{
    return true;
}
} // namespace

// ---- Waits ---------------------------------------------------------------------------------------------------------

FrameWait::~FrameWait()
{
    // Still waiting here means that the coroutine is freed while suspended, and the loop may still
    // point to this wait.
    if (m_task && m_task->IsWaiting())
        s_loop->Forget(*this);
}

bool FrameWait::Begin(Detail::UnfinishedTask& task)
{
    m_task = &task;
    // The owner has ended: false lets the coroutine go on at once, and await_resume throws.
    if (!task.BeginWait())
        return false;
    s_loop->m_waits[std::size_t(m_phase)].push_back(this);
    return true;
}

void FrameWait::await_resume() const
{
    if (m_task)
        m_task->ThrowIfOwnerLost();
    if (m_error)
        std::rethrow_exception(m_error);
    m_token.ThrowIfCancelled();
}

bool FrameWait::IsDue()
{
    if (m_token.IsCancelled())
        return true;
    m_task->EndWait(); // The condition may end the task's owner, but can't go while it is running.
    bool isDue = true;
    try
    {
        isDue = m_isDue();
    }
    catch (...)
    {
        // isDue stays true, so the task is resumed and await_resume rethrows this inside it.
        m_error = std::current_exception();
    }
    // BeginWait comes first so that a due task, too, counts as waiting until it is resumed, and
    // can be freed before that. It fails if the condition ended the owner.
    return !m_task->BeginWait() || isDue;
}

// IsMet is asked before the clock, so a condition that comes true right at the deadline still
// counts.
TimedWait::TimedWait(std::function<bool()> condition, double seconds, CancellationToken token)
    : FrameWait(
          FramePhase::Update,
          [this, &clock = Clock::Current(), end = Clock::Current().RealtimeSinceStartup() + seconds]
          { return IsMet() || clock.RealtimeSinceStartup() >= end; },
          std::move(token)),
      m_condition(std::move(condition))
{
}

FrameWait NextFrame(CancellationToken token)
{
    const Clock& clock = Clock::Current();
    // Begun at frame count 10, the wait stays while Update reads 10 and ends when it reads 11.
    return {
        FramePhase::Update, [&clock, frame = clock.FrameCount()] { return clock.FrameCount() != frame; },
        std::move(token)};
}

FrameWait Until(std::function<bool()> condition, CancellationToken token)
{
    return {FramePhase::Update, std::move(condition), std::move(token)};
}

TimedWait Until(std::function<bool()> condition, double seconds, CancellationToken token)
{
    return {std::move(condition), seconds, std::move(token)};
}

FrameWait Delay(float seconds, CancellationToken token)
{
    const Clock& clock = Clock::Current();
    return {
        FramePhase::Update, [&clock, end = clock.Time() + seconds] { return clock.Time() >= end; }, std::move(token)};
}

FrameWait DelayRealtime(float seconds, CancellationToken token)
{
    const Clock& clock = Clock::Current();
    return {
        FramePhase::Update,
        [&clock, end = clock.RealtimeSinceStartup() + seconds] { return clock.RealtimeSinceStartup() >= end; },
        std::move(token)};
}

FrameWait EndOfFrame(CancellationToken token)
{
    return {FramePhase::EndOfFrame, Always, std::move(token)};
}

FrameWait EndOfLoop(CancellationToken token)
{
    return {FramePhase::EndOfLoop, Always, std::move(token)};
}

// ---- The loop ------------------------------------------------------------------------------------------------------

FrameLoop& FrameLoop::Current()
{
    return *s_loop;
}

HandlerId FrameLoop::Add(FramePhase phase, std::function<void()> callback)
{
    return m_callbacks[std::size_t(phase)].Add([callback = std::move(callback)] { CallGuarded(callback); });
}

void FrameLoop::Post(std::function<void()> action)
{
    std::scoped_lock lock(m_postMutex);
    m_posted.push_back(std::move(action));
}

void FrameLoop::Run(FramePhase phase)
{
    if (phase == FramePhase::Input)
        RunPosted();
    m_callbacks[std::size_t(phase)].Raise();
    ResumeDue(m_waits[std::size_t(phase)]);
}

void FrameLoop::RunPosted()
{
    std::vector<std::function<void()>> actions;
    {
        std::scoped_lock lock(m_postMutex);
        // The actions run outside the lock, so they may call Post themselves; what they add runs
        // at the next Input phase.
        actions.swap(m_posted);
    }
    for (const auto& action : actions)
        CallGuarded(action);
}

// A condition may start tasks, and a task that goes on may wait again: both come into the list anew.
void FrameLoop::ResumeDue(std::vector<FrameWait*>& waits)
{
    m_looked.clear();
    // New waits now go into the emptied list, not the one being walked. If of A, B and C only B is
    // due, waits becomes A, C, and B joins behind them if it waits for this phase again.
    m_looked.swap(waits);
    m_due.clear();
    for (FrameWait* wait : m_looked)
        if (wait)
            (wait->IsDue() ? m_due : waits).push_back(wait);
    m_looked.clear();
    for (const FrameWait* wait : m_due)
        if (wait)
            wait->m_task->Resume();
}

void FrameLoop::Forget(const FrameWait& wait)
{
    // Entries become null instead of being erased, since ResumeDue may be walking m_looked or
    // m_due right now.
    for (std::vector<FrameWait*>* waits : {&m_waits[std::size_t(wait.m_phase)], &m_looked, &m_due})
        std::ranges::replace(*waits, &wait, nullptr);
}

void CallGuarded(const std::function<void()>& action)
{
    try
    {
        action();
    }
    catch (...)
    {
        Console::Current().Exception(std::current_exception());
    }
}

} // namespace Engine
