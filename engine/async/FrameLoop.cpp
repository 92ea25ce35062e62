#include "engine/async/FrameLoop.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"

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

void FrameWait::await_suspend(std::coroutine_handle<> coroutine)
{
    m_coroutine = coroutine;
    s_loop->m_waits[std::size_t(m_phase)].push_back(this);
}

void FrameWait::await_resume() const
{
    if (m_error)
        std::rethrow_exception(m_error);
    m_token.ThrowIfCancelled();
}

bool FrameWait::IsDue()
{
    try
    {
        return m_token.IsCancelled() || m_isDue();
    }
    catch (...)
    {
        m_error = std::current_exception();
        return true;
    }
}

FrameWait NextFrame(CancellationToken token)
{
    const Clock& clock = Clock::Current();
    return {
        FramePhase::Update, [&clock, frame = clock.FrameCount()] { return clock.FrameCount() != frame; },
        std::move(token)};
}

FrameWait Until(std::function<bool()> condition, CancellationToken token)
{
    return {FramePhase::Update, std::move(condition), std::move(token)};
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
        actions.swap(m_posted);
    }
    for (const auto& action : actions)
        CallGuarded(action);
}

// A condition may start tasks, and a task that goes on may wait again: both come into the list anew.
void FrameLoop::ResumeDue(std::vector<FrameWait*>& waits)
{
    m_looked.clear();
    m_looked.swap(waits);
    m_due.clear();
    for (FrameWait* wait : m_looked)
        (wait->IsDue() ? m_due : waits).push_back(wait);
    for (const FrameWait* wait : m_due)
        wait->m_coroutine.resume();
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
