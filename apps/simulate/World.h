#pragma once

#include "apps/simulate/SimulateOptions.h"
#include "engine/time/ClockSource.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/DelayedLink.h"

#include <array>
#include <random>

// The rooms, and the time that passes in them.
class World
{
public:
    explicit World(const SimulateOptions& options);

    // None for the machine's own.
    std::shared_ptr<const Engine::ClockSource> Clock() const { return IsLocal() ? m_virtualClock : nullptr; }

    Rooms::Connector Connect(int player);
    const Realtime::RoomServers& Servers() const { return m_options.m_servers; }

    // A new match draws its chances from how long its first device has run.
    void Wait(std::chrono::milliseconds time) { m_virtualClock->Advance(time); }

    void NextFrame();

    // Something that comes to pass every so many seconds.
    bool Happens(int seconds);
    void TroubleNetworks();

private:
    struct Network
    {
        Rooms::LinkConditions m_conditions{};
        int m_framesDown = 0;
    };

    bool IsLocal() const { return m_options.m_servers.empty(); }
    void Trouble(Network& network);

    const SimulateOptions& m_options;
    std::mt19937 m_random;
    std::array<Network, SimulateOptions::MaxPlayers> m_networks;
    std::shared_ptr<Engine::VirtualClockSource> m_virtualClock = std::make_shared<Engine::VirtualClockSource>();
    Engine::SystemClockSource m_machineClock;
    Rooms::LocalServer m_rooms{*m_virtualClock};
    std::chrono::steady_clock::time_point m_due = std::chrono::steady_clock::now();
};
