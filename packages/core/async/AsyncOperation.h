#pragma once

#include "engine/async/Routine.h"

#include <atomic>
#include <optional>

namespace Core
{

// For routines only: what is new awaits an Engine::Task (engine/async/Task.h).

// Something that a routine yields in order to wait for it. Any thread may complete it; the routine goes on in the next
// frame.
class AsyncOperation : public Engine::Iterator
{
public:
    bool IsComplete() const { return m_complete.load(); }
    void Complete() { m_complete.store(true); }

    bool MoveNext() override;
    const std::any& Current() const override { return m_runner->Current(); }

protected:
    // What a waiting routine runs through; it ends with the wait.
    virtual Engine::Routine Wait();

private:
    std::atomic<bool> m_complete = false;
    std::optional<Engine::Routine> m_runner; // From the first step on.
};

// Wraps a routine as an operation that is complete when the routine has ended.
class AsyncEnumerator : public AsyncOperation
{
public:
    void SetEnumerator(Engine::IteratorPointer enumerator) { m_enumerator = std::move(enumerator); }

protected:
    Engine::Routine Wait() override;

private:
    Engine::IteratorPointer m_enumerator;
};

// The same with a result: it waits for a routine, and then for somebody to bring the data.
template<class T>
class AsyncDataEnumerator : public AsyncOperation
{
public:
    const T& Data() const { return m_data; }
    void CompleteWithData(T data)
    {
        m_data = std::move(data);
        Complete();
    }
    void SetEnumerator(Engine::IteratorPointer enumerator) { m_enumerator = std::move(enumerator); }

protected:
    Engine::Routine Wait() override
    {
        while (!m_enumerator)
            co_yield nullptr;
        co_yield m_enumerator;
        while (!IsComplete())
            co_yield nullptr;
    }

private:
    T m_data{};
    Engine::IteratorPointer m_enumerator;
};

} // namespace Core
