#include "services/backend/server/LowPriorityQueue.h"

#include "services/backend/server/Limits.h"

#include <boost/asio/post.hpp>

namespace asio = boost::asio;

namespace Backend
{

LowPriorityQueue::LowPriorityQueue(const SharedState& shared, const Callbacks& callbacks) : m_callbacks(callbacks)
{
    if (!shared.DatabaseFile().empty())
        m_reader.emplace(shared, Database::Use::Read);
}

void LowPriorityQueue::End()
{
    m_thread.End();
    m_reader.reset();
}

void LowPriorityQueue::Join(std::weak_ptr<Connection> connection, TimeBudget::Time debt)
{
    asio::post(
        m_thread.Context(),
        [this, connection = std::move(connection), turn = TimeBudget::Now() + 10 * debt]
        {
            if (m_waiting.size() >= 2 * Limits::Connections)
                std::erase_if(m_waiting, [](const auto& entry) { return entry.second.expired(); });
            m_waiting.emplace(turn, connection);
            if (!m_isServing)
                ServeNext();
        });
}

void LowPriorityQueue::ServeNext()
{
    m_isServing = false;
    while (!m_isServing && !m_waiting.empty())
    {
        ConnectionPointer connection = m_waiting.extract(m_waiting.begin()).mapped().lock();
        if (!connection)
            continue;
        m_isServing = true;
        if (!connection->IsAnsweredBy(m_reader ? &*m_reader : nullptr))
            return m_callbacks.m_write(std::move(connection));
        Connection::RespondLater(std::move(connection));
    }
}

// Rests as long as it has worked, so that nobody waits for its share of the disk and of the one who writes.
void LowPriorityQueue::GoOn(TimeBudget::Time spent)
{
    asio::post(
        m_thread.Context(),
        [this, spent]
        {
            m_rest.expires_after(spent);
            m_rest.async_wait([this](boost::system::error_code) { ServeNext(); });
        });
}

} // namespace Backend
