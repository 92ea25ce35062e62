#include "game/followers/InGameRewardsHandler.h"

#include "game/economy/Economy.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/GameModeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"

namespace Game
{

namespace
{

// The round that was rewarded last: whoever leaves and comes back finds their goal still there.
constexpr ProfileValue<PlayerProfile::GetLong, PlayerProfile::SetLong, std::int64_t> LastRewardedRound{
    ProfileKind::Note, "LastRewardedRound"};

std::int64_t RoundOf(const GameState& state)
{
    return std::int64_t(
        std::uint64_t(state.m_levelShuffleSeed) << 32 | std::uint32_t(std::int32_t(state.m_roundStartFrame)));
}

} // namespace

void InGameRewardsHandler::Tick()
{
    if (m_isRoundRewarded || !m_simulation.State().m_players.TryGetPlayerState(m_simulation.GetMatch().LocalPlayerId()))
        return;
    if (GameModeManager::IsInfinite(m_simulation.State()))
    {
        if (HasFinalGoal() && BeginRewards())
            RewardGoal();
    }
    else if (HasFinalResults())
    {
        if (BeginRewards())
            RewardGame();
        ToyRoomController::ForgetRoom();
    }
    m_isOwed = !m_isRoundRewarded && m_simulation.GetMatch().IsOver();
}

void InGameRewardsHandler::OnLeaving()
{
    if (std::exchange(m_isOwed, false) && !m_simulation.IsAbandoned() && BeginRewards())
        RewardGame();
}

// The standings only have goals that nothing can change.
bool InGameRewardsHandler::HasFinalGoal() const
{
    const LeaderboardEntry* entry = m_leaderboard.GetUserLeaderboardEntry(m_simulation.GetMatch().LocalPlayerId());
    const Ball* ball = m_simulation.LocalBall();
    return entry && entry->DidFinish() && ball && ball->HasSunkBall();
}

bool InGameRewardsHandler::HasFinalResults() const
{
    return m_game.CurrentStage() == GameManager::Stage::GameResults && m_simulation.GetMatch().IsOver() &&
           m_simulation.IsPhaseCertain() && AreStandingsComplete();
}

// Who comes back into the results hears of the goals a moment later, and is in the standings only then.
bool InGameRewardsHandler::AreStandingsComplete() const
{
    const PlayerId local = m_simulation.GetMatch().LocalPlayerId();
    const bool isCutShort = m_simulation.State().m_players.IsPlayerCurrentlyPlaying(local); // By a developer.
    if (!isCutShort && !m_leaderboard.GetUserLeaderboardEntry(local))
        return false;
    return std::ranges::all_of(
        m_simulation.GetMatch().Balls(),
        [this](const Ball& ball)
        {
            const LeaderboardEntry* entry = m_leaderboard.GetUserLeaderboardEntry(ball.m_orvaneId);
            return !ball.HasSunkBall() || !m_simulation.State().m_players.TryGetPlayerState(ball.m_orvaneId) ||
                   (entry && entry->DidFinish());
        });
}

bool InGameRewardsHandler::HasRewarded(const GameState& state)
{
    return LastRewardedRound.Get() == RoundOf(state);
}

// False when the player had them before.
bool InGameRewardsHandler::BeginRewards()
{
    m_isRoundRewarded = true;
    const bool isNew = !HasRewarded(m_simulation.State());
    LastRewardedRound.Set(RoundOf(m_simulation.State()));
    return isNew;
}

void InGameRewardsHandler::RewardGoal()
{
    // Somebody else's earlier goal may be too young for the standings, but the match knows it.
    const int placement = m_simulation.GetMatch().GetBallSunkPosition(*m_simulation.LocalBall());
    m_economy.m_levels.AddXP(m_rules.GetXPEarnedForLevel(m_simulation.State(), placement));
    if (placement == 1)
        m_economy.m_chests.TryGiveEarnedChest();
}

void InGameRewardsHandler::RewardGame()
{
    const GameState& state = m_simulation.State();
    RIROSave::TotalGamesPlayed.Set(RIROSave::TotalGamesPlayed.Get() + 1);
    if (state.m_mode == GameMode::NUF)
        NUFManager::GamePlayed.Set(true);
    if (!m_rules.CanEarnRewards(state))
        return;
    const int placement = FindPlace();
    m_economy.RewardMatch(
        placement, m_rules.GetXPEarnedForGame(state, placement), GameModeManager::IsFirstMatch(state));
}

// As the player sees it. Who leaves may not have been in the standings yet, but the match knows everybody's points.
int InGameRewardsHandler::FindPlace() const
{
    const PlayerId local = m_simulation.GetMatch().LocalPlayerId();
    const int seen = m_leaderboard.GetUserPlacing(local, LeaderboardManager::ByTotalPoints);
    const PlayerCollection& players = m_simulation.State().m_players;
    const PlayerState* player = players.TryGetPlayerState(local);
    if (seen > 0 || !player)
        return seen;
    const auto isAhead = [player](const PlayerState& other)
    { return other.IsActive() && other.m_playerScore > player->m_playerScore; };
    return 1 + int(std::ranges::count_if(players.PlayerStates(), isAhead));
}

} // namespace Game
