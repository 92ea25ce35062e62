#include "services/backend/server/FailureLog.h"

#include "engine/text/Format.h"

#include <cstdio>
#include <utility>

namespace Backend
{

void FailureLog::Tell(std::string_view what, std::string_view reason)
{
    const std::chrono::nanoseconds now = std::chrono::steady_clock::now().time_since_epoch();
    const Sockets::Lock lock(m_mutex);
    if (m_lines.TimeUntil(1, now) > now.zero())
    {
        ++m_untold;
        return;
    }
    m_lines.Take(1, now);
    const int untold = std::exchange(m_untold, 0);
    const std::string others = untold > 0 ? Engine::Format(" ({0} more failures since the last line)", untold) : "";
    Announce(Engine::Format("{0}: {1}{2}", what, reason, others));
}

void FailureLog::Announce(std::string_view news)
{
    std::fprintf(stderr, "%.*s\n", int(news.size()), news.data());
}

} // namespace Backend
