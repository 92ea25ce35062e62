#pragma once

#include "services/rooms/server/LocalServer.h"
#include "tools/hostile_peer/match/HonestPlayer.h"
#include "tools/hostile_peer/match/Liar.h"

// Three people who press "Play", go home after a while and press "Play" again, and a liar among them, as member or as
// host, or two. The same seed does the same again.
class HostileMatch
{
public:
    // Prints what the honest games log, if wanted.
    explicit HostileMatch(std::uint32_t seed, bool hasLog = false);

    // Ends with what kept the honest ones from playing, if anything.
    std::vector<std::string> Run();

    std::string Describe() const; // The liars.

private:
    void Attack();
    bool MeetInPeace();
    void GoHome();
    void Pass(std::chrono::seconds time);

    std::mt19937 m_random;
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_server{*m_clock};
    Rooms::Connector m_connector = [this](const std::string&) { return m_server.Open(); };
    std::vector<std::unique_ptr<HonestPlayer>> m_players;
    std::vector<std::unique_ptr<Liar>> m_liars;
};
