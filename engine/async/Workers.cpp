/*
 * Runs jobs on at most two threads that share one locked queue. Start queues a job and adds a
 * thread while there are fewer than two, even if one is idle; Work takes jobs in order until Stop.
 */
#include "engine/async/Workers.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<Workers> s_workers;
} // namespace

Workers& Workers::Current()
{
    return *s_workers;
}

void Workers::Stop()
{
    {
        // Without the lock, a worker could miss the notification between testing m_stopping and
        // falling asleep, and join would wait forever.
        std::scoped_lock lock(m_mutex);
        m_stopping = true;
    }
    m_hasJob.notify_all();
    for (std::thread& thread : m_threads)
        thread.join();
    m_threads.clear();
}

void Workers::Start(std::function<void()> job)
{
    if (m_inline)
        return job();

    std::scoped_lock lock(m_mutex);
    if (m_stopping)
        return;
    m_jobs.push_back(std::move(job));
    if (m_threads.size() < ThreadCount)
        m_threads.emplace_back(
            [this, &application = Context::Current()]
            {
                const Context::Scope current(application);
                Work();
            });
    m_hasJob.notify_one();
}

void Workers::Work()
{
    std::unique_lock lock(m_mutex);
    while (true)
    {
        m_hasJob.wait(lock, [this] { return m_stopping || !m_jobs.empty(); });
        if (m_stopping)
            return;
        std::function<void()> job = std::move(m_jobs.front());
        m_jobs.pop_front();
        lock.unlock();
        job();
        // Frees the captures while unlocked: a destructor among them that calls Start would
        // otherwise deadlock.
        job = nullptr;
        lock.lock();
    }
}

void Detail::FinishOnMainThread(std::function<void()> finish)
{
    FrameLoop::Current().Post(std::move(finish));
}

} // namespace Engine
