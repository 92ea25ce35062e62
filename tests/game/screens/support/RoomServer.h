#pragma once

#include "services/rooms/server/LocalServer.h"

#include <list>

namespace Game
{

// A link that is lost when the server has gone.
class LosableLink : public Rooms::Link
{
public:
    LosableLink(std::unique_ptr<Rooms::Link> link, const bool& isLost) : m_link(std::move(link)), m_isLost(isLost) {}

    void Send(std::span<const std::byte> message) override
    {
        if (!m_isLost)
            m_link->Send(message);
    }
    bool Receive(Rooms::Bytes& message) override { return !m_isLost && m_link->Receive(message); }
    Rooms::LinkState State() const override { return m_isLost ? Rooms::LinkState::Closed : m_link->State(); }

private:
    std::unique_ptr<Rooms::Link> m_link;
    const bool& m_isLost;
};

// The rooms' server, which may end, and starts anew without the rooms that it had. It has to outlive its links.
class RoomServer
{
public:
    explicit RoomServer(const Engine::ClockSource& clock) : m_clock(clock) { Start(); }

    void Start() { m_runs.emplace_back(m_clock); }
    void End() { m_runs.back().m_hasEnded = true; }
    bool IsRunning() const { return !m_runs.back().m_hasEnded; }

    std::unique_ptr<Rooms::Link> Open(const std::string& address, const Rooms::LinkConditions& network)
    {
        Run& run = m_runs.back();
        return std::make_unique<LosableLink>(run.m_server.Open(address, &network), run.m_hasEnded);
    }
    void Update()
    {
        if (IsRunning())
            m_runs.back().m_server.Update();
    }

private:
    struct Run
    {
        explicit Run(const Engine::ClockSource& clock) : m_server(clock) {}
        Rooms::LocalServer m_server;
        bool m_hasEnded = false;
    };

    const Engine::ClockSource& m_clock;
    std::list<Run> m_runs;
};

} // namespace Game
