#pragma once

#include <atomic>
#include <memory>
#include <stdexcept>

namespace Engine
{

// Ends a task whose token was cancelled. Nobody has to catch it: an unwatched task ends without a report.
class OperationCancelled : public std::runtime_error
{
public:
    OperationCancelled() : std::runtime_error("The operation was cancelled") {}
};

// Tells a task that its result is no longer wanted. A default token never does.
class CancellationToken
{
public:
    CancellationToken() = default;

    bool IsCancelled() const { return m_cancelled && m_cancelled->load(std::memory_order_acquire); }
    void ThrowIfCancelled() const
    {
        if (IsCancelled())
            throw OperationCancelled();
    }

private:
    friend class CancellationSource;
    explicit CancellationToken(std::shared_ptr<const std::atomic<bool>> cancelled) : m_cancelled(std::move(cancelled))
    {
    }

    std::shared_ptr<const std::atomic<bool>> m_cancelled;
};

class CancellationSource
{
public:
    CancellationToken Token() const { return CancellationToken(m_cancelled); }
    bool IsCancelled() const { return m_cancelled->load(std::memory_order_acquire); }

    // Waits that took the token end when the frame loop next looks at them.
    void Cancel() { m_cancelled->store(true, std::memory_order_release); }

private:
    std::shared_ptr<std::atomic<bool>> m_cancelled = std::make_shared<std::atomic<bool>>(false);
};

} // namespace Engine
