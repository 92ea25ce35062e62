#include "packages/core/async/AsyncOperation.h"

namespace Core
{

bool AsyncOperation::MoveNext()
{
    if (!m_runner)
        m_runner.emplace(Wait());
    return m_runner->MoveNext();
}

Engine::Routine AsyncOperation::Wait()
{
    while (!IsComplete())
        co_yield nullptr;
}

Engine::Routine AsyncEnumerator::Wait()
{
    if (m_enumerator)
        co_yield m_enumerator;
    else
        co_yield nullptr;
    Complete();
}

} // namespace Core
