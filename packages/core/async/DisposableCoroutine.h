#pragma once

#include "engine/objects/Component.h"

namespace Core
{

// For routines only: what is new is an Engine::Task (engine/async/Task.h), which ends with its component by itself.
//
// A routine that a component runs, and that can be freed at once, with all that it holds, instead of at the frame
// loop's next look.
class DisposableCoroutine
{
public:
    DisposableCoroutine(Engine::Component& target, Engine::IteratorPointer routine);

    bool IsRunning() const { return m_handle.IsRunning(); }
    void StopAndDispose();

private:
    class Steps;

    std::shared_ptr<Steps> m_steps;
    Engine::RoutineHandle m_handle;
};

} // namespace Core
