#pragma once

#include "services/backend/server/Connection.h"
#include "services/backend/server/PatientThread.h"

#include <map>

namespace Backend
{

// Where those wait who have used up their own time. They are served one at a time, by a thread that gives way to all
// others, and whoever owes least comes first. So they take what the rest leave over, and one who asks for a little too
// much waits for none who ask for a thousand times that.
class Line
{
public:
    Line(const Premises& premises, const Others& others);
    ~Line() { End(); }

    void Join(std::weak_ptr<Connection> connection, const Debt& debt);
    // The one that was being served has its reply, which took so long.
    void GoOn(TimeBudget::Time spent);

    void End();

private:
    void ServeNext();

    const Others& m_others;
    std::optional<Clerk> m_reader;
    std::multimap<Debt, std::weak_ptr<Connection>> m_waiting; // Some have left.
    bool m_isServing = false;
    PatientThread m_thread;
    boost::asio::steady_timer m_rest{m_thread.Context()};
};

} // namespace Backend
