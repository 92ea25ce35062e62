#include "tools/hostile_peer/match/HostileMatch.h"

#include "engine/text/Format.h"

#include <algorithm>

using namespace std::chrono_literals;

HostileMatch::HostileMatch(std::uint32_t seed, bool hasLog)
    : m_random(seed),
      m_liar(seed, Game::PlayerId(666), m_clock, m_connector)
{
    for (int id = 100; id < 103; ++id)
        m_players.push_back(std::make_unique<HonestPlayer>(m_random(), id, m_clock, m_connector, hasLog));
}

std::vector<std::string> HostileMatch::Run()
{
    constexpr auto Attack = 90s;

    std::vector<std::function<void()>> arrivals{[this] { m_liar.Come(); }};
    for (const auto& player : m_players)
        arrivals.emplace_back([&player] { player->Come(); });
    Pass(5s);
    std::ranges::shuffle(arrivals, m_random);
    for (const auto& come : arrivals)
    {
        come();
        Pass(std::chrono::seconds(m_random() % 10));
    }
    Pass(Attack);

    std::vector<std::string> complaints;
    for (std::size_t i = 0; i < m_players.size(); ++i)
        for (const std::string& complaint : m_players[i]->Complaints())
            complaints.push_back(Engine::Format("player {0} at {1}", 100 + i, complaint));
    return complaints;
}

void HostileMatch::Pass(std::chrono::seconds time)
{
    constexpr auto Frame = 20ms;
    for (std::chrono::nanoseconds passed{}; passed < time; passed += Frame)
    {
        m_clock->Advance(Frame);
        m_server.Update();
        for (const auto& player : m_players)
            player->Step();
        m_liar.Step();
    }
}
