#pragma once

// Countdowns in seconds.
namespace Game::Utils
{

inline constexpr float NoTimerRunning = -1;

constexpr bool IsTimerRunning(float timer)
{
    return timer != NoTimerRunning;
}
// True once, when the time is over; the timer is stopped then.
bool UpdateTimer(float& timer, float deltaTime);

struct TimeComponents
{
    int m_weeks = 0;
    int m_days = 0;
    int m_hours = 0;
    int m_minutes = 0;
    int m_seconds = 0;

    bool operator==(const TimeComponents&) const = default;
};
TimeComponents SplitTimeIntoComponents(float seconds);

} // namespace Game::Utils
