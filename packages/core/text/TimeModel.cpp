/*
 * Counts down against the clock's UTC time; past the finish it stays at 0, which IsComplete relies
 * on.
 */
#include "packages/core/text/TimeModel.h"

#include "engine/time/Clock.h"
#include "packages/core/text/DateTimeExtensions.h"

#include <algorithm>

namespace Core
{

std::int64_t OfflineTimeModel::RemainingSeconds() const
{
    const std::int64_t now = ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    return std::max<std::int64_t>(0, m_finishTime - now);
}

} // namespace Core
