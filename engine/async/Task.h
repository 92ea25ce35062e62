#pragma once

#include "engine/async/TaskOwner.h"

#include <concepts>
#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>
#include <utility>

namespace Engine
{

namespace Detail
{

class TaskStateBase
{
public:
    struct Awaiter
    {
        UnfinishedTask* m_task = nullptr;
        Awaiter* m_next = nullptr;
    };

    TaskStateBase() = default;
    TaskStateBase(const TaskStateBase&) = delete;
    TaskStateBase& operator=(const TaskStateBase&) = delete;
    ~TaskStateBase(); // Reports an error that nobody has seen.

    bool IsComplete() const { return m_complete; }
    void AddAwaiter(Awaiter& awaiter);
    void RemoveAwaiter(Awaiter& awaiter);
    void SetError(std::exception_ptr error) { m_error = std::move(error); }
    void Complete() noexcept; // Resumes the awaiters, in the order in which they came.

protected:
    void ThrowIfFailed();

private:
    bool m_complete = false;
    bool m_errorSeen = false;
    std::exception_ptr m_error;
    Awaiter* m_firstAwaiter = nullptr;
};

template<class T>
class TaskState : public TaskStateBase
{
public:
    void SetResult(T value) { m_result.emplace(std::move(value)); }
    T& Result()
    {
        ThrowIfFailed();
        return *m_result;
    }

private:
    std::optional<T> m_result;
};

template<>
class TaskState<void> : public TaskStateBase
{
public:
    void SetResult() {}
    void Result() { ThrowIfFailed(); }
};

template<class T>
class TaskPromise;

} // namespace Detail

// An operation that may take many frames: a coroutine, running at once up to its first wait and from then on by the
// frame loop, on the main thread. Any number of holders may await or poll its result; an error reaches each of them.
// It goes on when nobody holds it, and an error that nobody saw is written to the console.
//
//     Task<bool> Connect()
//     {
//         co_await Delay(0.5F);
//         co_return true;
//     }
template<class T = void>
class [[nodiscard]] Task
{
public:
    using promise_type = Detail::TaskPromise<T>;

    bool IsComplete() const { return m_state->IsComplete(); }

    // The result of a complete task, or its error.
    decltype(auto) Result() const
    {
        if (!IsComplete())
            throw std::logic_error("The task has not ended yet");
        return m_state->Result();
    }

    // Says that the caller needs neither result nor end.
    void Forget() const {}

    auto operator co_await() const;

private:
    friend Detail::TaskPromise<T>;
    template<class>
    friend class Completion;
    explicit Task(std::shared_ptr<Detail::TaskState<T>> state) : m_state(std::move(state)) {}

    std::shared_ptr<Detail::TaskState<T>> m_state;
};

// The giving end of a task that no coroutine stands behind. Only the first result or error counts.
template<class T = void>
class Completion
{
public:
    Task<T> GetTask() const { return Task<T>(m_state); }
    bool IsComplete() const { return m_state->IsComplete(); }

    template<class... Value>
    bool SetResult(Value&&... value) const
    {
        if (IsComplete())
            return false;
        m_state->SetResult(std::forward<Value>(value)...);
        Complete();
        return true;
    }

    bool SetError(std::exception_ptr error) const
    {
        if (IsComplete())
            return false;
        m_state->SetError(std::move(error));
        Complete();
        return true;
    }

private:
    void Complete() const
    {
        const auto state = m_state; // An awaiter may destroy this.
        state->Complete();
    }

    std::shared_ptr<Detail::TaskState<T>> m_state = std::make_shared<Detail::TaskState<T>>();
};

namespace Detail
{

// Whether a coroutine's first parameter is the owner of its tasks.
inline const TaskOwner* OwnerAmong(const TaskOwner* owner)
{
    return owner;
}
inline const TaskOwner* OwnerAmong(const volatile void*)
{
    return nullptr;
}

template<class T>
class TaskPromiseBase : public UnfinishedTask
{
public:
    explicit TaskPromiseBase(const TaskOwner* owner) : UnfinishedTask(owner) {}

    std::suspend_never initial_suspend() const noexcept { return {}; }

    // The coroutine's own values go before anybody hears of its end.
    auto final_suspend() const noexcept
    {
        struct Finish
        {
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<TaskPromise<T>> coroutine) const noexcept
            {
                const auto state = std::move(coroutine.promise().m_state);
                coroutine.destroy();
                state->Complete();
            }
            void await_resume() const noexcept {}
        };
        return Finish{};
    }

    void unhandled_exception() { m_state->SetError(std::current_exception()); }

protected:
    std::shared_ptr<TaskStateBase> State() const override { return m_state; }

    std::shared_ptr<TaskState<T>> m_state = std::make_shared<TaskState<T>>();
};

template<class T>
class TaskPromise : public TaskPromiseBase<T>
{
public:
    TaskPromise() : TaskPromiseBase<T>(nullptr) {}
    // The language hands in the coroutine's own parameters, beginning with its object.
    template<class First, class... Rest>
    explicit TaskPromise(First& first, Rest&...) : TaskPromiseBase<T>(OwnerAmong(std::addressof(first)))
    {
    }

    Task<T> get_return_object()
    {
        this->m_coroutine = std::coroutine_handle<TaskPromise>::from_promise(*this);
        return Task<T>(this->m_state);
    }
    template<std::convertible_to<T> U>
    void return_value(U&& value)
    {
        this->m_state->SetResult(std::forward<U>(value));
    }
};

template<>
class TaskPromise<void> : public TaskPromiseBase<void>
{
public:
    TaskPromise() : TaskPromiseBase<void>(nullptr) {}
    template<class First, class... Rest>
    explicit TaskPromise(First& first, Rest&...) : TaskPromiseBase<void>(OwnerAmong(std::addressof(first)))
    {
    }

    Task<void> get_return_object()
    {
        m_coroutine = std::coroutine_handle<TaskPromise>::from_promise(*this);
        return Task<void>(m_state);
    }
    void return_void() {}
};

template<class T>
class TaskAwaiter : private TaskStateBase::Awaiter
{
public:
    explicit TaskAwaiter(std::shared_ptr<TaskState<T>> state) : m_state(std::move(state)) {}
    ~TaskAwaiter()
    {
        if (m_task && m_task->IsWaiting())
            m_state->RemoveAwaiter(*this);
    }
    TaskAwaiter(const TaskAwaiter&) = delete;
    TaskAwaiter& operator=(const TaskAwaiter&) = delete;

    bool await_ready() const { return m_state->IsComplete(); }
    template<std::derived_from<UnfinishedTask> Promise>
    bool await_suspend(std::coroutine_handle<Promise> coroutine)
    {
        m_task = &coroutine.promise();
        if (!m_task->BeginWait())
            return false;
        m_state->AddAwaiter(*this);
        return true;
    }
    T await_resume()
    {
        if (m_task)
            m_task->ThrowIfOwnerLost();
        if constexpr (std::is_void_v<T>)
            m_state->Result();
        else if constexpr (std::copy_constructible<T>)
            return m_state->Result();
        else
            return std::move(m_state->Result()); // Only one awaiter can have it.
    }

private:
    std::shared_ptr<TaskState<T>> m_state;
};

} // namespace Detail

// A task that has ended already, with this result.
template<class T>
Task<T> CompletedTask(T result)
{
    co_return std::move(result);
}

template<class T>
auto Task<T>::operator co_await() const
{
    return Detail::TaskAwaiter<T>(m_state);
}

} // namespace Engine
