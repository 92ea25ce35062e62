#include "engine/objects/Component.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/ComponentLoop.h"

namespace Engine
{

void Component::Describe(TypeBuilder<Component>& type)
{
    type.Base<Object>();
}

void Component::SetEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    m_enabled = enabled;
    ComponentLoop::Current().Refresh(*this);
}

void Component::EndTasksAndSubscriptions()
{
    m_subscriptions.clear();
    EndTasks();
}

// ---- Routines ------------------------------------------------------------------------------------------------------

struct RoutineHandle::State
{
    CancellationSource m_stop;
    bool m_ended = false;
};

namespace
{

Task<> Step(IteratorPointer routine, CancellationToken token)
{
    while (routine->MoveNext())
    {
        const std::any& yielded = routine->Current();
        if (!yielded.has_value())
            co_await NextFrame(token);
        else if (const auto* nested = std::any_cast<IteratorPointer>(&yielded))
        {
            co_await Step(*nested, token);
        }
        else if (const auto* seconds = std::any_cast<float>(&yielded))
            co_await Delay(*seconds, token);
        else if (const auto* phase = std::any_cast<FramePhase>(&yielded); phase && *phase == FramePhase::EndOfFrame)
            co_await EndOfFrame(token);
        else
            throw std::invalid_argument(std::string("A routine yielded an unexpected type: ") + yielded.type().name());
    }
}

} // namespace

void RoutineHandle::Stop()
{
    if (m_state)
        m_state->m_stop.Cancel();
}

bool RoutineHandle::IsRunning() const
{
    return m_state && !m_state->m_ended && !m_state->m_stop.IsCancelled();
}

RoutineHandle Component::StartRoutine(IteratorPointer routine)
{
    std::erase_if(m_routines, [](const RoutineHandle& handle) { return !handle.IsRunning(); });

    RoutineHandle handle;
    handle.m_state = std::make_shared<RoutineHandle::State>();
    m_routines.push_back(handle);
    const auto run = [](IteratorPointer steps, std::shared_ptr<RoutineHandle::State> state) -> Task<>
    {
        co_await Step(std::move(steps), state->m_stop.Token());
        state->m_ended = true;
    };
    run(std::move(routine), handle.m_state).Forget();
    return handle;
}

} // namespace Engine
