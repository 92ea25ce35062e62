#include "game/screens/match/standings/Standings.h"

#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/interface/RIROFlowManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"
#include "game/utils/BallHelpers.h"

#include <numeric>

namespace Game
{

namespace
{

std::optional<std::int64_t> GoalTime(const LeaderboardEntry& entry, RIROSimulation& simulation)
{
    if (!entry.DidFinish())
        return std::nullopt;
    return simulation.FramePacer()->SubStepFrameNumberToTime(entry.m_frameSunk - simulation.State().m_toyStartSubFrame);
}

// Players who chose no ball of their own have one in their slot's colour.
void Dress(Standing& standing, const RIROPlayer& player)
{
    standing.m_name = player.m_alias; // As it fits the screens.
    standing.m_ball = player.m_playerIcon.m_resource.Get();
    standing.m_flag = player.m_flagIcon.m_resource.Get();
    if (player.m_ballId != Customization::DEFAULT_ID)
        standing.m_ballColour = Engine::Colour();
}

// Gives each the place that the points lead to.
void PlaceByPoints(std::vector<Standing>& standings, std::span<const LeaderboardEntry> entries)
{
    std::vector<std::size_t> order(entries.size());
    std::iota(order.begin(), order.end(), std::size_t(0));
    std::ranges::stable_sort(
        order, LeaderboardManager::ByTotalPoints, [&](std::size_t i) -> const LeaderboardEntry& { return entries[i]; });
    for (std::size_t place = 0; place < order.size(); ++place)
        standings[order[place]].m_placeByPoints = int(place);
}

// Boards have a row for each slot. Who has left keeps theirs only until somebody needs it.
std::vector<LeaderboardEntry> FindRows(const LeaderboardManager& leaderboard, const Match& match)
{
    std::vector<LeaderboardEntry> rows(leaderboard.Entries().begin(), leaderboard.Entries().end());
    const auto hasLeft = [&](const LeaderboardEntry& entry)
    {
        const PlayerState* player = match.State().m_players.TryGetPlayerState(entry.m_orvaneId);
        return !player || player->m_hasLeftTheGame;
    };
    while (int(rows.size()) > match.MaxPlayerSlots())
    {
        const auto last = std::ranges::find_if(rows.rbegin(), rows.rend(), hasLeft);
        rows.erase(std::prev(last == rows.rend() ? rows.end() : last.base()));
    }
    return rows;
}

} // namespace

Standings Standings::Of(const ScreenServices& game)
{
    const LeaderboardManager& leaderboard = game.m_leaderboard;
    const bool isCounted = game.m_game.CurrentStage() == GameManager::Stage::GameResults;
    const PlayerId leader = (isCounted ? leaderboard.Current() : leaderboard.Previous()).m_overall;

    Standings standings{.m_scoreIsVisible = GameModeManager::ScoreIsVisible(game.m_simulation.State())};
    const std::vector<LeaderboardEntry> rows = FindRows(leaderboard, game.m_simulation.GetMatch());
    for (const LeaderboardEntry& entry : rows)
    {
        Standing& standing = standings.m_entries.emplace_back(Standing{
            .m_orvaneId = entry.m_orvaneId,
            .m_isLocal = entry.m_isLocal,
            .m_playerIndex = entry.m_playerIndex,
            .m_name = entry.m_alias,
            .m_level = entry.m_level,
            .m_ballColour = BallHelpers::GetColorForPlayer(entry.m_playerIndex + 1),
            .m_goalTimeMS = GoalTime(entry, game.m_simulation),
            .m_pointsEarned = entry.m_pointsEarned,
            .m_currentPoints = entry.m_currentPoints,
            .m_hasCrown = !leader.IsNone() && entry.m_orvaneId == leader});
        if (const RIROPlayer* player = game.m_players.GetPlayerByID(entry.m_orvaneId))
            Dress(standing, *player);
    }
    PlaceByPoints(standings.m_entries, rows);
    return standings;
}

} // namespace Game
