/*
 * Keeps scheduled notices in a file and gives them out once they are due. m_nextTime remembers the
 * earliest time worth looking at, so that asking in every frame seldom touches the record. It may
 * be too early but not too late.
 */
#include "services/phone/notifications/NoticeBoard.h"

#include "engine/time/Clock.h"

namespace Phones
{

namespace
{

std::int64_t Now()
{
    using Engine::DateTime;
    return (Engine::Clock::Current().UtcNow().Ticks() - DateTime::UnixEpochTicks) / DateTime::TicksPerMillisecond;
}

bool IsDue(const Notice& notice)
{
    return notice.m_time <= Now();
}

} // namespace

void Notice::Visit(Engine::Archive& archive)
{
    archive.Require("id", m_id);
    archive.Require("title", m_title);
    archive.Require("text", m_text);
    archive.Field("link", m_link);
    archive.Require("time", m_time);
}

void NoticeBoard::Schedule(Notice notice)
{
    // Before the notice is moved away below. The initial 0 stays the minimum, so the first TakeDue
    // always looks at what the file holds.
    m_nextTime = std::min(m_nextTime.value_or(notice.m_time), notice.m_time);
    m_notices.Change(
        [&](Board& board)
        {
            std::erase_if(board.m_notices, [&](const Notice& other) { return other.m_id == notice.m_id; });
            board.m_notices.push_back(std::move(notice));
        });
}

void NoticeBoard::Cancel()
{
    // m_nextTime is left as it was; at worst the next look finds nothing and sets it anew.
    m_notices.Change([](Board& board) { return std::erase_if(board.m_notices, std::not_fn(IsDue)); });
}

std::vector<Notice> NoticeBoard::TakeDue()
{
    if (!m_nextTime || Now() < *m_nextTime)
        return {};
    std::vector<Notice> due = m_notices.Change(
        [this](Board& board)
        {
            // Moves the due ones to the front without keeping their order, hence the sorting
            // below. At 2000, notices for 1000 and 5000 give out the first and set m_nextTime to
            // 5000.
            const auto later = std::ranges::partition(board.m_notices, IsDue);
            std::vector<Notice> taken(board.m_notices.begin(), later.begin());
            board.m_notices.erase(board.m_notices.begin(), later.begin());
            const auto next = std::ranges::min_element(board.m_notices, {}, &Notice::m_time);
            m_nextTime = next != board.m_notices.end() ? std::optional(next->m_time) : std::nullopt;
            return taken;
        });
    std::ranges::sort(due, std::ranges::greater(), &Notice::m_time);
    return due;
}

} // namespace Phones
