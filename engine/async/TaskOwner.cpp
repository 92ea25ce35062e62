/*
 * Links all unfinished coroutines in a list, so that they can be freed with their owner or
 * application. EndTasks destroys the owner's waiting coroutines and then completes their states
 * with OperationCancelled. One that is running is left alone and fails at its next BeginWait.
 */
#include "engine/async/TaskOwner.h"

#include "engine/async/Task.h"
#include "engine/context/Context.h"

#include <vector>

namespace Engine
{

CancellationToken TaskOwner::DestroyToken() const
{
    if (!m_destroyed)
    {
        m_destroyed.emplace();
        if (m_hasEnded)
            m_destroyed->Cancel();
    }
    return m_destroyed->Token();
}

void TaskOwner::EndTasks()
{
    // Set before anything is cancelled or freed, so that a task of this owner that runs meanwhile
    // can't begin another wait.
    m_hasEnded = true;
    if (m_destroyed)
        m_destroyed->Cancel();
    if (m_hasTasks)
        Detail::UnfinishedTask::EndAll(*this);
}

namespace Detail
{

namespace
{
struct Unfinished
{
    UnfinishedTask* m_first = nullptr;
};

const ApplicationState<Unfinished> s_unfinished;
} // namespace

UnfinishedTask::UnfinishedTask(const TaskOwner* owner) : m_owner(owner), m_next(s_unfinished->m_first)
{
    if (m_next)
        m_next->m_previous = this;
    s_unfinished->m_first = this;
    if (owner)
        owner->m_hasTasks = true;
}

UnfinishedTask::~UnfinishedTask()
{
    (m_previous ? m_previous->m_next : s_unfinished->m_first) = m_next;
    if (m_next)
        m_next->m_previous = m_previous;
}

void UnfinishedTask::DestroyAll()
{
    // Destroying a coroutine unlinks it and perhaps others that it held, so the head is read anew
    // each time.
    while (s_unfinished->m_first)
        s_unfinished->m_first->m_coroutine.destroy();
}

void UnfinishedTask::EndAll(const TaskOwner& owner)
{
    // Whoever hears of an end may do anything, so all of them go first.
    std::vector<std::shared_ptr<TaskStateBase>> ended;
    while (const UnfinishedTask* task = FindWaiting(owner))
    {
        // Taken before the coroutine goes, because its promise may hold the last reference to the
        // state.
        ended.push_back(task->State());
        task->m_coroutine.destroy();
    }
    for (const auto& state : ended)
    {
        state->SetError(std::make_exception_ptr(OperationCancelled()));
        state->Complete();
    }
}

// From the start each time: what a coroutine held may have taken others along.
UnfinishedTask* UnfinishedTask::FindWaiting(const TaskOwner& owner)
{
    UnfinishedTask* task = s_unfinished->m_first;
    while (task && !(task->m_owner == &owner && task->m_isWaiting))
        task = task->m_next;
    return task;
}

} // namespace Detail

} // namespace Engine
