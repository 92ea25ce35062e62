#include "services/backend/server/Line.h"

#include "services/backend/server/Limits.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/post.hpp>
#include <sys/resource.h>

namespace asio = boost::asio;

namespace Backend
{

Line::Line(asio::io_context& context, const Premises& premises, const Others& others)
    : m_others(others),
      m_context(context)
{
    if (!premises.DatabaseFile().empty())
        m_reader.emplace(premises, Database::Use::Read);
    m_thread = std::jthread(
        [this]
        {
            constexpr int Patience = 10;            // A tenth of what others get, where there isn't enough for all.
            setpriority(PRIO_PROCESS, 0, Patience); // Of this thread alone.
            const asio::executor_work_guard work = asio::make_work_guard(m_context);
            m_context.run();
        });
}

void Line::End()
{
    m_context.stop();
    if (m_thread.joinable())
        m_thread.join();
    m_reader.reset();
}

void Line::Join(std::weak_ptr<Connection> connection, TimeBudget::Time debt)
{
    asio::post(
        m_context,
        [this, connection = std::move(connection), debt]
        {
            if (m_waiting.size() >= 2 * Limits::Connections)
                std::erase_if(m_waiting, [](const auto& entry) { return entry.second.expired(); });
            m_waiting.emplace(debt, connection);
            if (!m_isServing)
                ServeNext();
        });
}

void Line::ServeNext()
{
    m_isServing = false;
    while (!m_isServing && !m_waiting.empty())
    {
        ConnectionPointer connection = m_waiting.extract(m_waiting.begin()).mapped().lock();
        if (!connection)
            continue;
        m_isServing = true;
        if (!m_reader || !connection->ErrandFor(*m_reader).IsDone())
            return m_others.m_write(std::move(connection));
        Connection::RespondLater(std::move(connection));
    }
}

// Rests as long as it has worked, so that nobody waits for its share of the disk and of the one who writes.
void Line::GoOn(TimeBudget::Time spent)
{
    asio::post(
        m_context,
        [this, spent]
        {
            m_rest.expires_after(spent);
            m_rest.async_wait([this](boost::system::error_code) { ServeNext(); });
        });
}

} // namespace Backend
