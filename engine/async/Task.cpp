/*
 * Keeps how a task ended and who awaits it. The giving side stores a result or error and then
 * calls Complete, which resumes the linked awaiters; each reads the outcome through ThrowIfFailed.
 * An error that was never read is reported on destruction, unless it is a cancellation.
 */
#include "engine/async/Task.h"

#include "engine/async/Cancellation.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"

namespace Engine::Detail
{

namespace
{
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

TaskStateBase::~TaskStateBase()
{
    if (m_error && !m_errorSeen && !IsCancellation(m_error) && Context::CurrentOrNull())
        Console::Current().Exception(m_error);
}

void TaskStateBase::AddAwaiter(Awaiter& awaiter)
{
    Awaiter** end = &m_firstAwaiter;
    while (*end)
        end = &(*end)->m_next;
    *end = &awaiter;
}

void TaskStateBase::RemoveAwaiter(Awaiter& awaiter)
{
    Awaiter** link = &m_firstAwaiter;
    while (*link && *link != &awaiter)
        link = &(*link)->m_next;
    if (*link)
        *link = awaiter.m_next;
}

void TaskStateBase::Complete() noexcept
{
    // Set first, so that a resumed task which awaits this one again finds it ready instead of
    // joining the list.
    m_complete = true;
    // Resuming ends the awaiter, and may free others.
    while (m_firstAwaiter)
        std::exchange(m_firstAwaiter, m_firstAwaiter->m_next)->m_task->Resume();
}

void TaskStateBase::ThrowIfFailed()
{
    if (!m_error)
        return;
    m_errorSeen = true;
    std::rethrow_exception(m_error);
}

} // namespace Engine::Detail
