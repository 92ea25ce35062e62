#pragma once

#include "engine/async/Cancellation.h"

#include <coroutine>
#include <memory>
#include <optional>

namespace Engine
{

namespace Detail
{
class TaskStateBase;
class UnfinishedTask;
} // namespace Detail

// Something whose tasks end with it: its member functions that are coroutines, and other coroutines whose first
// parameter is a reference to it. Each is freed where it waits; whoever awaits it gets an OperationCancelled.
class TaskOwner
{
public:
    TaskOwner() = default;
    TaskOwner(const TaskOwner&) = delete;
    TaskOwner& operator=(const TaskOwner&) = delete;

    // Cancelled when the owner goes: for what it has begun elsewhere.
    CancellationToken DestroyToken() const;

protected:
    ~TaskOwner() = default;

    // A task that is running right now, since it caused this itself, ends where it would wait next.
    void EndTasks();

private:
    friend class Detail::UnfinishedTask;

    mutable std::optional<CancellationSource> m_destroyed; // Made when somebody asks.
    mutable bool m_hasTasks = false;
    bool m_hasEnded = false;
};

namespace Detail
{

// Every coroutine that has not ended yet, so that it can be freed when its application or its owner goes.
class UnfinishedTask
{
public:
    explicit UnfinishedTask(const TaskOwner* owner);
    virtual ~UnfinishedTask();
    UnfinishedTask(const UnfinishedTask&) = delete;
    UnfinishedTask& operator=(const UnfinishedTask&) = delete;

    // False when it shall go on at once, to end.
    bool BeginWait() { return m_isWaiting = !HasLostOwner(); }
    void EndWait() { m_isWaiting = false; }
    bool IsWaiting() const { return m_isWaiting; }
    void Resume()
    {
        EndWait();
        m_coroutine.resume();
    }
    void ThrowIfOwnerLost() const
    {
        if (HasLostOwner())
            throw OperationCancelled();
    }

    // Frees the current application's unfinished coroutines with all that they hold.
    static void DestroyAll();
    static void EndAll(const TaskOwner& owner);

protected:
    virtual std::shared_ptr<TaskStateBase> State() const = 0;

    std::coroutine_handle<> m_coroutine;

private:
    bool HasLostOwner() const { return m_owner && m_owner->m_hasEnded; }
    static UnfinishedTask* FindWaiting(const TaskOwner& owner);

    // It stays as long as a task of it runs, and none waits beyond its end.
    const TaskOwner* m_owner;
    bool m_isWaiting = false;
    UnfinishedTask* m_previous = nullptr;
    UnfinishedTask* m_next = nullptr;
};

} // namespace Detail

} // namespace Engine
