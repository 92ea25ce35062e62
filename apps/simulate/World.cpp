#include "apps/simulate/World.h"

#include "services/rooms/transport/TcpLink.h"

#include <thread>

namespace
{

constexpr std::chrono::milliseconds FrameLength{16};

} // namespace

World::World(const SimulateOptions& options) : m_options(options), m_random(options.m_seed)
{
    for (Network& network : m_networks)
        network.m_conditions = {options.m_delay, options.m_jitter};
}

Rooms::Connector World::Connect(int player)
{
    const Rooms::Connector connector = IsLocal()
                                           ? Rooms::Connector([this](const std::string&) { return m_rooms.Open(); })
                                           : Rooms::Connector(Rooms::OpenTcpLink);
    const Engine::ClockSource& clock =
        IsLocal() ? static_cast<const Engine::ClockSource&>(*m_virtualClock) : m_machineClock;
    return Rooms::WithConditions(
        connector, m_networks[std::size_t(player)].m_conditions, clock, m_options.m_seed + std::uint32_t(player));
}

void World::NextFrame()
{
    m_virtualClock->Advance(FrameLength);
    m_rooms.Update();
    m_due += FrameLength;
    if (!m_options.m_isFast)
        std::this_thread::sleep_until(m_due);
}

bool World::Happens(int seconds)
{
    return m_random() % unsigned(seconds * 1000 / FrameLength.count()) == 0;
}

void World::TroubleNetworks()
{
    for (Network& network : m_networks)
        Trouble(network);
}

// What is sent once more after a loss comes a moment later, and holds up all behind it.
void World::Trouble(Network& network)
{
    constexpr int MostOfAMoment = 30; // Frames.
    constexpr int MostOfAFailure = 300;

    if (network.m_framesDown > 0)
        --network.m_framesDown;
    else if (Happens(3))
        network.m_framesDown = int(m_random() % MostOfAMoment);
    else if (Happens(60))
        network.m_framesDown = int(m_random() % MostOfAFailure);
    network.m_conditions.m_isDown = network.m_framesDown > 0;
}
