#include "apps/simulate/ToldMatch.h"

#include "apps/simulate/MatchReport.h"
#include "game/match/GameModeManager.h"

#include <cstdio>
#include <random>

using namespace Game;

namespace
{

constexpr int LevelsWithoutEnd = 5;
constexpr int FramesToSettle = 200; // Until the last goals are final.
constexpr std::int64_t FirstUserId = 100;
constexpr const char* Names[SimulateOptions::MaxPlayers] = {"Ann", "Bob", "Cleo", "Dan", "Eve", "Finn", "Gwen", "Hal"};

void Print(std::string_view line)
{
    std::printf("%.*s\n", int(line.size()), line.data());
    std::fflush(stdout);
}

} // namespace

ToldMatch::ToldMatch(const SimulateOptions& options, std::ofstream& hashFile, MatchTally* tally)
    : m_options(options),
      m_world(options),
      m_hashFile(hashFile),
      m_tally(tally)
{
}

bool ToldMatch::Run()
{
    for (int i = 0; i < m_options.m_players; ++i)
        if (!Join(i))
            return false;
    m_isComplete = true;
    if (m_options.m_servers.empty())
        SkipLobbyOfFriends();

    SimulatedPlayer& teller = *m_players.front();
    Engine::Application& first = teller.Game().Application();
    const Match& match = teller.Game().Simulation().GetMatch();
    MatchReport report(teller.Game().Simulation(), Print);
    for (int toSettle = FramesToSettle; toSettle > 0; toSettle -= HasEnded())
    {
        NextFrame();
        first.Do([&] { m_tally ? m_tally->Update(match) : report.Update(); });
        if (teller.IsOut() && !HasEnded())
        {
            std::fprintf(stderr, "%s, who tells the match, is out of it\n", Names[0]);
            return false;
        }
    }
    first.Do([&] { m_tally ? m_tally->EndMatch(match) : report.WriteFinalStandings(); });
    return m_hashFile.good();
}

bool ToldMatch::Join(int index)
{
    std::int64_t userId = FirstUserId + index;
    std::string alias = Names[index];
    if (!m_options.m_servers.empty()) // Strangers there may not have the same.
    {
        userId = FirstUserId + std::random_device()() / 2;
        alias += Engine::Format(" {0}", userId % 1000);
    }
    SimulatedPlayer& player = *m_players.emplace_back(std::make_unique<SimulatedPlayer>(
        m_world, userId, std::move(alias), index,
        m_options.m_seed * std::uint64_t(SimulateOptions::MaxPlayers) + std::uint64_t(index),
        !m_options.m_skills.empty() ? &m_options.m_skills.front() : nullptr, m_options.m_settings,
        m_options.m_dataFolder.empty() ? "" : std::filesystem::path(m_options.m_dataFolder) / Names[index],
        [this, index](const std::string& session, Frame frame, std::uint64_t hash)
        {
            if (m_hashFile.is_open())
                m_hashFile << Engine::Format("{0} {1} {2} {3:X16}\n", Names[index], session, frame, hash);
        }));
    if (m_options.m_course)
        player.Game().Application().Do(
            [this]
            {
                RequireCourse(*m_options.m_course);
                CourseManager::Instance()->SaveOverrides({*m_options.m_course}, false);
            });
    if (index == 0)
        m_world.Wait(std::chrono::milliseconds(m_options.m_seed));
    const Engine::Task<bool> joining = player.Game().JoinRoom(m_options.m_mode);
    while (!joining.IsComplete())
        NextFrame();
    if (!joining.Result())
        std::fprintf(stderr, "%s found no room\n", Names[index]);
    return joining.Result();
}

// It would wait minutes for others, who can't come.
void ToldMatch::SkipLobbyOfFriends()
{
    if (m_options.m_mode != Game::GameMode::FriendsBestOf)
        return;
    const auto isReady = [](const auto& player)
    { return player->Game().Simulation().Session()->IsSynced() || player->IsOut(); };
    while (!std::ranges::all_of(m_players, isReady))
        NextFrame();
    for (const auto& player : m_players) // Only the host's counts.
        player->Game().Application().Do(
            [&] { player->Game().Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::SkipLobby}); });
}

void ToldMatch::NextFrame()
{
    m_world.NextFrame();
    if (m_options.m_hasTrouble && m_isComplete)
        MakeTrouble();
    for (const auto& player : m_players)
        player->NextFrame();
}

void ToldMatch::MakeTrouble()
{
    m_world.TroubleNetworks();
    for (const auto& player : m_players)
        if (player != m_players.front() && m_world.Happens(120))
            player->Leave();
}

bool ToldMatch::HasEnded()
{
    const RIROSimulation& simulation = m_players.front()->Game().Simulation();
    const GameState& state = simulation.State();
    const int inMode =
        m_players.front()->Game().Application().Do([&] { return GameModeManager::Instance()->LevelsToPlay(state); });
    const int wanted = m_options.m_levels > 0 ? m_options.m_levels : inMode > 0 ? inMode : LevelsWithoutEnd;
    const int levels = inMode > 0 ? std::min(wanted, inMode) : wanted; // A mode ends when it does.
    return state.m_phase == GamePhase::Results && state.m_totalCompletedLevels + 1 >= levels;
}
