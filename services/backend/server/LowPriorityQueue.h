#pragma once

#include "services/backend/server/Connection.h"
#include "services/backend/server/PatientThread.h"

#include <map>

namespace Backend
{

// Where those wait who have used up their own time. They are served one at a time, by a thread that gives way to all
// others, and each lets the rest go first for ten times as long as they owe. So they take what others leave over, and
// one who asks for a little too much waits for none who ask for a thousand times that, but nobody waits for ever.
class LowPriorityQueue
{
public:
    LowPriorityQueue(const SharedState& shared, const Callbacks& callbacks);
    ~LowPriorityQueue() { End(); }

    void Join(std::weak_ptr<Connection> connection, TimeBudget::Time debt);
    // The one that was being served has its reply, which took so long.
    void GoOn(TimeBudget::Time spent);

    void End();

private:
    void ServeNext();

    const Callbacks& m_callbacks;
    std::optional<RequestHandler> m_reader;
    std::multimap<TimeBudget::Time, std::weak_ptr<Connection>> m_waiting; // By when it's their turn. Some have left.
    bool m_isServing = false;
    PatientThread m_thread;
    boost::asio::steady_timer m_rest{m_thread.Context()};
};

} // namespace Backend
