#pragma once

#include "engine/async/Routine.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Core
{

// A routine that a scheduler runs. Whoever holds it may ask how it fares, also after its end.
class CoroutineNode
{
public:
    explicit CoroutineNode(Engine::IteratorPointer fiber, std::function<void()> callback = {})
        : m_fiber(std::move(fiber)),
          m_callback(std::move(callback))
    {
    }

    bool Finished() const { return m_finished; }
    bool Interrupted() const { return m_interrupted; }

private:
    friend class CoroutineScheduler;

    Engine::IteratorPointer m_fiber; // None from the end on.
    std::function<void()> m_callback;
    bool m_finished = false;
    bool m_interrupted = false;

    // What it waits for: at most one of these.
    std::optional<int> m_waitForFrame;
    std::optional<float> m_waitForTime;
    std::shared_ptr<CoroutineNode> m_waitForCoroutine;
};

using CoroutineHandle = std::shared_ptr<CoroutineNode>;

// For whoever has routines and no frame loop; what is new is an Engine::Task (engine/async/Task.h).
//
// Steps routines by itself, without the engine. What a routine yields says when it goes on: nothing (the next frame),
// an int (as many frames later), a float (as many seconds later), a CoroutineHandle or another routine (its end).
// Anything else is a std::invalid_argument out of the step.
class CoroutineScheduler
{
public:
    // Takes the first step at once. The callback is called when the routine ends by itself.
    CoroutineHandle StartCoroutine(Engine::IteratorPointer fiber, std::function<void()> callback = {});
    CoroutineHandle StartCoroutine(Engine::Routine fiber, std::function<void()> callback = {})
    {
        return StartCoroutine(std::make_shared<Engine::Routine>(std::move(fiber)), std::move(callback));
    }

    // Stops what the routine waits for as well.
    void StopCoroutine(const CoroutineHandle& coroutine);
    void StopAllCoroutines();
    bool HasCoroutines() const;

    // Steps what is due, the latest started first. What starts meanwhile waits for the next update.
    void UpdateAllCoroutines(int frame, float time);

private:
    void UpdateCoroutine(CoroutineNode& node);
    void WaitFor(CoroutineNode& node, const std::any& yielded);
    void WaitForEnd(CoroutineNode& node, CoroutineHandle awaited) const;
    bool IsDue(const CoroutineNode& node) const;

    std::vector<CoroutineHandle> m_coroutines; // In the order of starting; ended ones go with the next update.
    int m_frame = 0;
    float m_time = 0;
};

} // namespace Core
