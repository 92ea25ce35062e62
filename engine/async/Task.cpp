#include "engine/async/Task.h"

#include "engine/async/Cancellation.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"

namespace Engine::Detail
{

namespace
{
struct Unfinished
{
    UnfinishedTask* m_first = nullptr;
};

const ApplicationState<Unfinished> s_unfinished;

bool IsCancellation(const std::exception_ptr& error)
{
    try
    {
        std::rethrow_exception(error);
    }
    catch (const OperationCancelled&)
    {
        return true;
    }
    catch (...)
    {
        return false;
    }
}
} // namespace

UnfinishedTask::UnfinishedTask() : m_next(s_unfinished->m_first)
{
    if (m_next)
        m_next->m_previous = this;
    s_unfinished->m_first = this;
}

UnfinishedTask::~UnfinishedTask()
{
    (m_previous ? m_previous->m_next : s_unfinished->m_first) = m_next;
    if (m_next)
        m_next->m_previous = m_previous;
}

void UnfinishedTask::DestroyAll()
{
    while (s_unfinished->m_first)
        s_unfinished->m_first->m_coroutine.destroy();
}

TaskStateBase::~TaskStateBase()
{
    if (m_error && !m_errorSeen && !IsCancellation(m_error) && Context::CurrentOrNull())
        Console::Current().Exception(m_error);
}

void TaskStateBase::AddAwaiter(Awaiter& awaiter)
{
    (m_lastAwaiter ? m_lastAwaiter->m_next : m_firstAwaiter) = &awaiter;
    m_lastAwaiter = &awaiter;
}

void TaskStateBase::Complete() noexcept
{
    m_complete = true;
    Awaiter* next = std::exchange(m_firstAwaiter, nullptr);
    while (next)
    {
        Awaiter& awaiter = *next;
        next = awaiter.m_next; // Resuming ends the awaiter.
        awaiter.m_coroutine.resume();
    }
}

void TaskStateBase::ThrowIfFailed()
{
    if (!m_error)
        return;
    m_errorSeen = true;
    std::rethrow_exception(m_error);
}

} // namespace Engine::Detail
