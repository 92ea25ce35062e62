#pragma once

#include "engine/time/DateTime.h"

#include <string_view>

namespace Game
{

// From one day to another, both included, by the player's calendar and the back-end's clock. The days are written
// "31/12/2025".
//
// Beginning in the year 1 stands for every year: "01/12/0001" to "05/01/0002" is the next time that it is winter.
class TimeFrame
{
public:
    TimeFrame(std::string_view start, std::string_view end);

    Engine::DateTime StartDate() const { return m_startDate; }
    Engine::DateTime EndDate() const { return m_endDate; }
    bool IsActive() const;

    // The beginning of that day. What is written otherwise is the first day of the year 1.
    static Engine::DateTime Parse(std::string_view data);

private:
    Engine::DateTime m_startDate;
    Engine::DateTime m_endDate;
};

} // namespace Game
