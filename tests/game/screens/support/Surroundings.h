#pragma once

#include "engine/diagnostics/Console.h"
#include "engine/random/Random.h"
#include "tests/game/screens/support/Diary.h"
#include "tests/game/screens/support/RoomServer.h"
#include "tests/services/backend/TestBackEnd.h"

namespace Game
{

// What phones have in common.
struct Surroundings
{
    std::filesystem::path m_folder; // Each phone has one of its own below it.
    Engine::Random m_chance;
    Engine::VirtualClockSource m_clock = Engine::VirtualClockSource(); // The true time.
    RoomServer m_rooms{m_clock};
    Backend::TestBackEnd m_backEnd{m_clock};
    Diary m_diary = {};

    bool Happens(int oneIn) { return m_chance.Range(0, oneIn) == 0; }
    void Pass(std::chrono::nanoseconds time)
    {
        m_clock.Advance(time);
        m_diary.SetTime(Engine::Format("{0:HH:mm:ss}", m_clock.UtcNow()));
        m_rooms.Update();
    }
};

} // namespace Game
