#include "game/followers/LeaderboardHandler.h"

#include "game/followers/LeaderboardManager.h"

namespace Game
{

using Stage = GameManager::Stage;

void LeaderboardHandler::OnSynchronised()
{
    m_goals = {};
    m_leaderboard.ClearHistory();
    GamePhaseChanged();
    GameStageChanged();
    SortLeaderboards();
}

void LeaderboardHandler::OnGameClosed()
{
    m_gamePhase = GamePhase::Undefined;
    m_gameStage = Stage::Unknown;
    m_leaderboard.ClearHistory();
}

void LeaderboardHandler::OnPlayersChanged()
{
    AddSpectatorsToLeaderboard();
}

void LeaderboardHandler::OnLevelChanged(bool)
{
    m_goals = {};
    m_leaderboard.ClearLeaderboardEntries();
}

void LeaderboardHandler::Tick()
{
    if (m_gamePhase != m_simulation.State().m_phase)
        GamePhaseChanged();
    if (m_gameStage != m_game.CurrentStage())
        GameStageChanged();
    if (m_gamePhase == GamePhase::Lobby)
    {
        m_leaderboard.ClearLeaderboardEntries(); // Some may have left.
        AddSpectatorsToLeaderboard();
    }
    for (const Ball& ball : m_simulation.GetMatch().Balls())
        CheckGoal(ball);
}

// The match may still go back to the frames that its session keeps, and find another goal there or none.
void LeaderboardHandler::CheckGoal(const Ball& ball)
{
    const Rollback::RollbackSession& session = *m_simulation.Session();
    Goal& goal = m_goals[std::size_t(ball.BallIndex())];
    if (goal.m_subFrame != ball.m_frameBallSink)
    {
        const bool wasFinal = std::exchange(goal, {ball.m_frameBallSink, session.CurrentFrameNumber()}).m_isReported;
        if (m_gamePhase == GamePhase::Results && !wasFinal) // Who has no goal after all belongs there, too.
            AddNonPlacingPlayersToLeaderboard();
    }
    if (goal.m_isReported || !ball.HasSunkBall() || goal.m_seenAtFrame >= session.OldestFrame()->m_frameNumber)
        return;
    goal.m_isReported = true;
    AddGoals();
    SortLeaderboards();
    m_leaderboard.SetWinningPlayer(m_simulation.State());
    if (m_simulation.GetMatch().IsLocal(ball))
        m_services.m_stage.PlaySunkSound(m_simulation.GetMatch().GetBallSunkPosition(ball));
}

// ---- What changes now and then ------------------------------------------------------------------------------------

void LeaderboardHandler::GamePhaseChanged()
{
    const GamePhase former = std::exchange(m_gamePhase, m_simulation.State().m_phase);
    if (former == GamePhase::Lobby)
        m_leaderboard.ClearLeaderboardEntries();
    switch (m_gamePhase)
    {
    case GamePhase::Lobby:
        m_leaderboard.ClearHistory();
        break;
    case GamePhase::Loading:
        m_leaderboard.SetPrevWinningPlayer();
        break;
    case GamePhase::Results:
        AddNonPlacingPlayersToLeaderboard();
        m_leaderboard.SetWinningPlayer(m_simulation.State());
        break;
    default:
        break;
    }
}

void LeaderboardHandler::GameStageChanged()
{
    m_gameStage = m_game.CurrentStage();
    if (m_gameStage != Stage::LevelResults)
        return;
    SortLeaderboards();
    CheckForFinalCelebration();
}

void LeaderboardHandler::Add(const PlayerState& player, SubFrame frameSunk)
{
    const bool isLocal = player.m_orvaneId == m_simulation.GetMatch().LocalPlayerId();
    m_leaderboard.PlayerSunkBall(m_rules, m_simulation.State(), player, isLocal, frameSunk);
}

// All that are final: an earlier one that is told late takes a place from those behind it.
void LeaderboardHandler::AddGoals()
{
    for (const Ball& ball : m_simulation.GetMatch().Balls())
        if (m_goals[std::size_t(ball.BallIndex())].m_isReported)
            if (const PlayerState* player = m_simulation.State().m_players.TryGetPlayerState(ball.m_orvaneId))
                Add(*player, ball.m_frameBallSink);
}

void LeaderboardHandler::AddSpectatorsToLeaderboard()
{
    if (m_gamePhase == GamePhase::Loading)
        return;
    for (const PlayerState& player : m_simulation.State().m_players.PlayerStates())
        if (player.IsActive() && !player.IsAway() && player.m_currentState == PlayState::Unknown)
            Add(player, SubFrame::None);
}

void LeaderboardHandler::AddNonPlacingPlayersToLeaderboard()
{
    for (const PlayerState& player : m_simulation.State().m_players.PlayerStates())
    {
        const Ball& ball = m_simulation.GetMatch().Balls()[std::size_t(player.m_slotIndex)];
        const bool hasSunk = ball.m_orvaneId == player.m_orvaneId && ball.HasSunkBall();
        if (player.IsActive() && !player.IsAway() && player.m_currentState != PlayState::Playing && !hasSunk)
            Add(player, SubFrame::None);
    }
    SortLeaderboards();
}

void LeaderboardHandler::SortLeaderboards()
{
    const GameState& state = m_simulation.State();
    const bool showsResults = m_gameStage >= Stage::GameResultsPhase;
    if (GameModeManager::IsInfinite(state))
        return m_leaderboard.Sort(LeaderboardManager::BySinkOrder);
    if (showsResults && m_rules.IsFinalLevel(state))
        return m_leaderboard.Sort(LeaderboardManager::ByTotalPoints);
    m_leaderboard.AdjustPoints(m_rules, state); // The order follows from them.
    m_leaderboard.Sort(showsResults ? LeaderboardManager::ByPreviousPoints : LeaderboardManager::BySinkOrder);
}

void LeaderboardHandler::CheckForFinalCelebration()
{
    const GameState& state = m_simulation.State();
    if (!m_rules.IsFinalLevel(state))
        return;
    const int placement =
        GameModeManager::SkipResults(state)
            ? 1
            : m_leaderboard.GetUserPlacing(m_simulation.GetMatch().LocalPlayerId(), LeaderboardManager::ByTotalPoints);
    m_services.m_stage.PlayFinalCelebration(placement);
}

} // namespace Game
