#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <type_traits>
#include <vector>

namespace Engine
{

// An application's threads for reading files and the like. They start with the first job.
class Workers
{
public:
    Workers() = default;
    ~Workers() { Stop(); }
    static Workers& Current();

    // Runs jobs at once on the caller's thread instead, so that a simulated run takes the same frames every time.
    void SetInline(bool runInline) { m_inline = runInline; }

    // The job must not raise, and sees the application that started it as the current one.
    void Start(std::function<void()> job);

    // Waits for running jobs and drops those that have not begun.
    void Stop();
    // A long job looks at this between its steps, and ends early with OperationCancelled.
    void ThrowIfStopping() const
    {
        if (m_stopping)
            throw OperationCancelled();
    }

private:
    static constexpr std::size_t ThreadCount = 2;

    void Work();

    bool m_inline = false;
    std::mutex m_mutex;
    std::condition_variable m_hasJob;
    std::deque<std::function<void()>> m_jobs;
    std::atomic<bool> m_stopping = false;
    std::vector<std::thread> m_threads;
};

namespace Detail
{
void FinishOnMainThread(std::function<void()> finish);
} // namespace Detail

// Runs work on another thread; the task ends on the main thread in a later frame. What the work captures must be its
// own, or safe to share between threads.
template<class Work>
auto RunOnWorker(Work work) -> Task<std::invoke_result_t<Work&>>
{
    using Result = std::invoke_result_t<Work&>;
    const Completion<Result> completion;
    Workers::Current().Start(
        [completion, work = std::make_shared<Work>(std::move(work))]
        {
            try
            {
                if constexpr (std::is_void_v<Result>)
                {
                    (*work)();
                    Detail::FinishOnMainThread([completion] { completion.SetResult(); });
                }
                else
                {
                    auto result = std::make_shared<Result>((*work)());
                    Detail::FinishOnMainThread([completion, result] { completion.SetResult(std::move(*result)); });
                }
            }
            catch (...)
            {
                Detail::FinishOnMainThread([completion, error = std::current_exception()]
                                           { completion.SetError(error); });
            }
        });
    return completion.GetTask();
}

} // namespace Engine
