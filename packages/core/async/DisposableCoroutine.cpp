#include "packages/core/async/DisposableCoroutine.h"

namespace Core
{

class DisposableCoroutine::Steps : public Engine::Iterator
{
public:
    explicit Steps(Engine::IteratorPointer routine) : m_routine(std::move(routine)) {}

    bool MoveNext() override
    {
        const Engine::IteratorPointer routine = m_routine; // The step may dispose of it.
        return routine && routine->MoveNext() && m_routine;
    }
    const std::any& Current() const override { return m_routine->Current(); }

    void Dispose() { m_routine.reset(); }

private:
    Engine::IteratorPointer m_routine;
};

DisposableCoroutine::DisposableCoroutine(Engine::Component& target, Engine::IteratorPointer routine)
    : m_steps(std::make_shared<Steps>(std::move(routine))),
      m_handle(target.StartRoutine(m_steps))
{
}

void DisposableCoroutine::StopAndDispose()
{
    m_handle.Stop();
    m_steps->Dispose();
}

} // namespace Core
