#pragma once

#include <thread>

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <sys/resource.h>

namespace Backend
{

// Does what can wait, and gives way to all other threads.
class PatientThread
{
public:
    ~PatientThread() { End(); }

    boost::asio::io_context& Context() { return m_context; }

    void End()
    {
        m_context.stop();
        if (m_thread.joinable())
            m_thread.join();
    }

private:
    void Run()
    {
        constexpr int Patience = 10;            // A tenth of what others get, where there isn't enough for all.
        setpriority(PRIO_PROCESS, 0, Patience); // Of this thread alone.
        const auto work = boost::asio::make_work_guard(m_context);
        m_context.run();
    }

    boost::asio::io_context m_context{1};
    std::jthread m_thread{[this] { Run(); }};
};

} // namespace Backend
