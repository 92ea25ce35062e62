#pragma once

#include "engine/async/TaskOwner.h"
#include "engine/events/Event.h"

#include <array>
#include <concepts>
#include <coroutine>
#include <functional>
#include <mutex>
#include <vector>

namespace Engine
{

// The points of a frame, in order, at which callbacks run and waiting tasks go on. Component updates run before
// Update, late updates after Animation.
enum class FramePhase
{
    Input,
    Update,
    Animation,
    SaveState,
    Canvas,
    Draw,
    EndOfFrame,
    EndOfLoop,
    Count
};

// What a task awaits until the frame loop finds it due:
//
//     co_await NextFrame();
//     co_await Until([&] { return m_ready; }, token);
//     const bool isReady = co_await Until([&] { return m_ready; }, 5.0);
//
// A cancelled token ends the wait with OperationCancelled.
class [[nodiscard]] FrameWait
{
public:
    FrameWait(FramePhase phase, std::function<bool()> isDue, CancellationToken token)
        : m_phase(phase),
          m_isDue(std::move(isDue)),
          m_token(std::move(token))
    {
    }
    FrameWait(const FrameWait&) = delete;
    FrameWait& operator=(const FrameWait&) = delete;
    ~FrameWait();

    bool await_ready() const { return m_token.IsCancelled(); }
    template<std::derived_from<Detail::UnfinishedTask> Promise>
    bool await_suspend(std::coroutine_handle<Promise> coroutine)
    {
        return Begin(coroutine.promise());
    }
    void await_resume() const;

private:
    friend class FrameLoop;
    bool Begin(Detail::UnfinishedTask& task);
    bool IsDue();

    FramePhase m_phase;
    std::function<bool()> m_isDue;
    CancellationToken m_token;
    std::exception_ptr m_error; // The condition's own.
    Detail::UnfinishedTask* m_task = nullptr;
};

// One that tells whether its condition has come true in time.
class [[nodiscard]] TimedWait : public FrameWait
{
public:
    TimedWait(std::function<bool()> condition, double seconds, CancellationToken token);

    bool await_ready() { return IsMet() || FrameWait::await_ready(); }
    bool await_resume() const
    {
        FrameWait::await_resume();
        return m_isMet;
    }

private:
    bool IsMet() { return m_isMet = m_condition(); }

    std::function<bool()> m_condition;
    bool m_isMet = false;
};

FrameWait NextFrame(CancellationToken token = {});
// The condition is tested once a frame.
FrameWait Until(std::function<bool()> condition, CancellationToken token = {});
// No longer than so many seconds of real time, and not at all when the condition holds already.
TimedWait Until(std::function<bool()> condition, double seconds, CancellationToken token = {});
// Seconds of the game's own time, which may be slowed or stopped.
FrameWait Delay(float seconds, CancellationToken token = {});
FrameWait DelayRealtime(float seconds, CancellationToken token = {});
// After this frame was drawn.
FrameWait EndOfFrame(CancellationToken token = {});
// The very last point of this frame.
FrameWait EndOfLoop(CancellationToken token = {});

class FrameLoop
{
public:
    static FrameLoop& Current();

    // Runs a callback in every frame from now on. An error that it raises is reported and ends that call only.
    HandlerId Add(FramePhase phase, std::function<void()> callback);
    void Remove(FramePhase phase, HandlerId id) { m_callbacks[std::size_t(phase)].Remove(id); }

    // Runs an action on the main thread at the start of a later frame, in the order in which actions came. The only
    // operation here that any thread may use.
    void Post(std::function<void()> action);

    // The application's own, once a frame for each phase.
    void Run(FramePhase phase);

private:
    friend class FrameWait;
    static constexpr std::size_t PhaseCount = std::size_t(FramePhase::Count);

    void RunPosted();
    void ResumeDue(std::vector<FrameWait*>& waits);
    void Forget(const FrameWait& wait);

    std::array<Event<>, PhaseCount> m_callbacks;
    std::array<std::vector<FrameWait*>, PhaseCount> m_waits; // With holes where a task was freed.
    std::vector<FrameWait*> m_looked;                        // These two are reused in every phase.
    std::vector<FrameWait*> m_due;
    std::mutex m_postMutex;
    std::vector<std::function<void()>> m_posted;
};

// Calls something that must not break its caller: an error is written to the console.
void CallGuarded(const std::function<void()>& action);

} // namespace Engine
