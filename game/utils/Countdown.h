#pragma once

// What a countdown shows. UI::TimerManager tells when.
namespace Game::Utils
{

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
