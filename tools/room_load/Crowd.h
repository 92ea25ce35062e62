#pragma once

#include "engine/time/ClockSource.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

// Players who fill some rooms and send inputs to each other, on one thread.
class Crowd
{
public:
    using Time = std::chrono::nanoseconds;

    static constexpr int PlayersPerRoom = 8;
    static constexpr auto InputInterval = std::chrono::milliseconds(96);

    Crowd(const std::string& address, int firstRoom, int lastRoom);
    ~Crowd();

    // All meet in their rooms. False when they can't.
    bool Gather();
    // Sends inputs for so long, then waits for the last to arrive.
    void Play(Time duration);

    const std::vector<Time>& Delays() const { return m_delays; }
    std::size_t Expected() const { return m_expected; }

private:
    class Player;

    // A link has several files open until it stands.
    static constexpr std::size_t ConnectedTogether = 50 * PlayersPerRoom;

    void Service();

    Engine::SystemClockSource m_clock;
    std::vector<std::unique_ptr<Player>> m_players;
    std::vector<Time> m_delays; // From sending an input to hearing it, one for each that arrived.
    std::size_t m_expected = 0;
};
