#include "tools/hostile_peer/match/HostileMatch.h"

#include "engine/text/Format.h"

#include <algorithm>

using namespace std::chrono_literals;

HostileMatch::HostileMatch(std::uint32_t seed, bool hasLog) : m_random(seed)
{
    for (int id = 100; id < 103; ++id)
        m_players.push_back(std::make_unique<HonestPlayer>(m_random(), id, m_clock, m_connector, hasLog));
    const std::uint32_t company = m_random() % 4;
    for (std::uint32_t id = 0; id < (company < 2 ? 1 : 2); ++id)
        m_liars.push_back(
            std::make_unique<Liar>(seed + id * 1'000'000, Game::PlayerId(666 + 1000 * id), m_clock, m_connector));
    if (company == 3)
        Liar::Conspire(*m_liars[0], *m_liars[1]);
}

std::vector<std::string> HostileMatch::Run()
{
    Pass(5s);
    Attack();
    GoHome();
    std::vector<std::string> complaints;
    if (m_random() % 2 == 0 && !MeetInPeace())
        complaints.emplace_back("Without the liar they don't meet");
    Attack();
    for (std::size_t i = 0; i < m_players.size(); ++i)
        for (const std::string& complaint : m_players[i]->Complaints())
            complaints.push_back(Engine::Format("player {0} at {1}", 100 + i, complaint));
    return complaints;
}

void HostileMatch::Attack()
{
    constexpr auto Duration = 90s;

    std::vector<std::function<void()>> arrivals;
    for (const auto& liar : m_liars)
        arrivals.emplace_back([&liar] { liar->Come(); });
    for (const auto& player : m_players)
        arrivals.emplace_back([&player] { player->Come(); });
    // Often the liars are there first, and so host.
    std::shuffle(arrivals.begin() + std::ptrdiff_t(m_random() % (m_liars.size() + 1)), arrivals.end(), m_random);
    for (const auto& come : arrivals)
    {
        come();
        Pass(std::chrono::seconds(m_random() % 10));
    }
    Pass(Duration);
}

// Who presses "Play" at the same time comes into the same match, whatever there was before.
bool HostileMatch::MeetInPeace()
{
    constexpr auto Rest = 60s; // Later on, nobody minds earlier trouble.

    Pass(Rest);
    for (const auto& player : m_players)
        player->Come();
    Pass(15s);
    const std::string room = m_players.front()->Room();
    return !room.empty() && std::ranges::all_of(m_players, [&](const auto& player) { return player->Room() == room; });
}

void HostileMatch::GoHome()
{
    for (const auto& liar : m_liars)
        liar->Go();
    for (const auto& player : m_players)
        player->GoHome();
    while (!std::ranges::all_of(m_players, [](const auto& player) { return player->IsHome(); }))
        Pass(1s);
}

std::string HostileMatch::Describe() const
{
    std::string text;
    for (const auto& liar : m_liars)
        text += (text.empty() ? "" : "; and ") + liar->Describe();
    return text;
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
        for (const auto& liar : m_liars)
            liar->Step();
    }
}
