#pragma once

#include <any>
#include <coroutine>
#include <exception>
#include <memory>
#include <utility>

namespace Engine
{

// Something that is stepped from outside and may give a value at each step.
class Iterator
{
public:
    virtual ~Iterator() = default;

    // Goes on to the next value; false when there is none.
    virtual bool MoveNext() = 0;
    // Empty when the last step gave nothing.
    virtual const std::any& Current() const = 0;
};

using IteratorPointer = std::shared_ptr<Iterator>;

// A coroutine that is stepped from outside, by an engine component or a scheduler. What it yields tells the stepper
// when to go on: nothing (`co_yield nullptr`) the next frame, another routine that routine's end; each stepper names
// what else it takes. Nothing runs before the first step.
class Routine : public Iterator
{
public:
    class promise_type
    {
    public:
        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        void unhandled_exception() { m_error = std::current_exception(); }
        void return_void() {}

        std::suspend_always yield_value(std::nullptr_t)
        {
            m_current.reset();
            return {};
        }
        std::suspend_always yield_value(Routine routine)
        {
            m_current = IteratorPointer(std::make_shared<Routine>(std::move(routine)));
            return {};
        }
        template<std::derived_from<Iterator> T>
        std::suspend_always yield_value(std::shared_ptr<T> iterator)
        {
            m_current = IteratorPointer(std::move(iterator));
            return {};
        }
        template<class T>
        std::suspend_always yield_value(T value)
        {
            m_current = std::move(value);
            return {};
        }

    private:
        friend Routine;
        std::any m_current;
        std::exception_ptr m_error;
    };

    Routine(Routine&& other) noexcept : m_coroutine(std::exchange(other.m_coroutine, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept
    {
        std::swap(m_coroutine, other.m_coroutine);
        return *this;
    }
    ~Routine() override
    {
        if (m_coroutine)
            m_coroutine.destroy();
    }

    bool MoveNext() override
    {
        if (m_coroutine.done())
            return false;
        m_coroutine.resume();
        if (m_coroutine.promise().m_error)
            std::rethrow_exception(std::exchange(m_coroutine.promise().m_error, nullptr));
        return !m_coroutine.done();
    }
    const std::any& Current() const override { return m_coroutine.promise().m_current; }

private:
    using Handle = std::coroutine_handle<promise_type>;
    explicit Routine(Handle coroutine) : m_coroutine(coroutine) {}

    Handle m_coroutine;
};

} // namespace Engine
