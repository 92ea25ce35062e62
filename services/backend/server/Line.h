#pragma once

#include "services/backend/server/Connection.h"

#include <map>
#include <thread>

#include <boost/asio/io_context.hpp>

namespace Backend
{

// Where those wait who have used up their own time. They are served one at a time, by a thread that gives way to all
// others, and whoever owes least comes first. So they take what the rest leave over, and one who asks for a little too
// much waits for none who ask for a thousand times that.
class Line
{
public:
    // Others may use that thread's context for what can wait.
    Line(boost::asio::io_context& context, const Premises& premises, const Others& others);
    ~Line() { End(); }

    void Join(std::weak_ptr<Connection> connection, TimeBudget::Time debt);
    // The one that was being served has its reply, which took so long.
    void GoOn(TimeBudget::Time spent);

    void End();

private:
    void ServeNext();

    const Others& m_others;
    std::optional<Clerk> m_reader;
    std::multimap<TimeBudget::Time, std::weak_ptr<Connection>> m_waiting; // Some have left.
    bool m_isServing = false;
    boost::asio::io_context& m_context;
    boost::asio::steady_timer m_rest{m_context};
    std::jthread m_thread;
};

} // namespace Backend
