#pragma once

#include "engine/time/DateTime.h"

#include <chrono>
#include <string_view>

namespace Game
{

// From one day to another, both included, by the player's calendar and the back-end's clock. The days are written
// "31/12/2025".
//
// Beginning in the year 1 stands for every year: "01/12/0001" to "05/01/0002" is each winter.
class TimeFrame
{
public:
    TimeFrame(std::string_view start, std::string_view end);

    // What comes every year has the days on which it goes on now, or else the next ones.
    Engine::DateTime StartDate() const { return Days().m_start; }
    Engine::DateTime EndDate() const { return Days().m_end; }
    bool IsActive() const;

    // The beginning of that day. What is written otherwise is the first day of the year 1.
    static Engine::DateTime Parse(std::string_view data);
    // Whether it is written so.
    static bool IsDay(std::string_view data);

private:
    struct Window
    {
        Engine::DateTime m_start;
        Engine::DateTime m_end;
    };
    Window Days() const;

    std::chrono::year_month_day m_start;
    std::chrono::year_month_day m_end;
};

} // namespace Game
