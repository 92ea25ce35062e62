#include "game/utils/ServerTime.h"

#include "engine/context/Context.h"
#include "engine/time/Clock.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Game
{

namespace
{
const Engine::ApplicationState<ServerTime> s_time;
} // namespace

ServerTime& ServerTime::Current()
{
    return *s_time;
}

Engine::DateTime Utils::GetServerTime()
{
    const std::int64_t deviceTime = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    return Core::ToDateTime(deviceTime + ServerTime::Current().m_localToServerOffset);
}

std::chrono::milliseconds Utils::TimeUntil(const Engine::DateTime& time)
{
    return std::chrono::milliseconds((time.Ticks() - GetServerTime().Ticks()) / Engine::DateTime::TicksPerMillisecond);
}

bool Utils::ShouldUpdateTimer(int& lastCheckedSecond)
{
    const int lastSecond = std::exchange(lastCheckedSecond, GetServerTime().ToParts().m_second);
    return lastSecond != lastCheckedSecond;
}

} // namespace Game
