#include "game/utils/ServerTime.h"

#include "engine/time/Clock.h"
#include "packages/orvane/services/TimeService.h"

#include <cmath>

namespace Game
{

using Engine::DateTime;

namespace
{

// From UTC. The device's two clocks are read one after the other.
std::int64_t TimeZoneTicks()
{
    const Engine::Clock& clock = Engine::Clock::Current();
    const double seconds = double(clock.LocalNow().Ticks() - clock.UtcNow().Ticks()) / DateTime::TicksPerSecond;
    return std::llround(seconds) * DateTime::TicksPerSecond;
}

} // namespace

DateTime Utils::GetServerTime()
{
    return Orvane::TimeService::ComputedCurrentServerTime();
}

DateTime Utils::GetLocalServerTime()
{
    return DateTime(GetServerTime().Ticks() + TimeZoneTicks(), DateTime::Kind::Local);
}

DateTime Utils::ToServerTime(DateTime local)
{
    return DateTime(local.Ticks() - TimeZoneTicks(), DateTime::Kind::Utc);
}

std::chrono::milliseconds Utils::TimeUntil(const DateTime& time)
{
    return std::chrono::milliseconds((time.Ticks() - GetServerTime().Ticks()) / DateTime::TicksPerMillisecond);
}

} // namespace Game
