#include "game/utils/Countdown.h"

#include <cmath>

namespace Game::Utils
{

namespace
{

// Takes whole units off the time.
int TakeUnits(float& time, float unit)
{
    const float count = std::floor(time / unit);
    time -= count * unit;
    return int(count);
}

} // namespace

TimeComponents SplitTimeIntoComponents(float seconds)
{
    TimeComponents components;
    components.m_weeks = TakeUnits(seconds, 7 * 24 * 3600);
    components.m_days = TakeUnits(seconds, 24 * 3600);
    components.m_hours = TakeUnits(seconds, 3600);
    components.m_minutes = TakeUnits(seconds, 60);
    components.m_seconds = TakeUnits(seconds, 1);
    return components;
}

} // namespace Game::Utils
