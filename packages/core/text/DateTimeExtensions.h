#pragma once

#include "engine/time/DateTime.h"

#include <cstdint>

namespace Core
{

// Whole seconds since 1 January 1970. The reading counts as it stands: a local time isn't converted to UTC.
// Fractions are cut towards that moment.
constexpr std::int64_t ToEpochTimestamp(Engine::DateTime time)
{
    return (time.Ticks() - Engine::DateTime::UnixEpochTicks) / Engine::DateTime::TicksPerSecond;
}

constexpr Engine::DateTime ToDateTime(std::int64_t timestamp)
{
    using Engine::DateTime;
    return DateTime(DateTime::UnixEpochTicks + timestamp * DateTime::TicksPerSecond, DateTime::Kind::Utc);
}

} // namespace Core
