#include "game/followers/GameManager.h"

#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"
#include "game/player/BoostManager.h"

namespace Game
{

namespace
{

const PlayerState* GetLocalPlayer(const Match& match)
{
    return match.State().m_players.TryGetPlayerState(match.LocalPlayerId());
}

} // namespace

void GameManager::SimulationUpdated(
    RIROSimulation& simulation, const Rollback::RollbackTime& time, BoostManager& boosts)
{
    const Match& match = simulation.GetMatch();
    const GameState& state = match.State();
    const bool hasEnded = state.m_nextPhaseAtFrame == SubFrame::Never; // The player leaves in a moment.
    m_nextPhaseTimeMS = time.SubStepFrameNumberToTime(hasEnded ? match.CurrentSubFrame() : state.m_nextPhaseAtFrame);
    m_currentPhaseStartTimeMS = time.SubStepFrameNumberToTime(state.m_currentPhaseStartFrame);
    m_currentTimeMS = time.SubStepFrameNumberToTime(match.CurrentSubFrame());

    if (m_currentPhase == state.m_phase)
    {
        const Stage next = GetNextStage(match, time.SimTime());
        if (next != m_currentStage)
            SetStageState(next);
    }
    else
    {
        if (state.m_phase == GamePhase::Results)
            boosts.SetBoost(simulation, BoostType::None);
        SetStageState(GetFirstStage(match));
        m_currentPhase = state.m_phase;
        m_onGamePhaseChanged.Raise();
    }
    m_onSimulationUpdated.Raise();
}

GameManager::Stage GameManager::GetFirstStage(const Match& match) const
{
    switch (match.State().m_phase)
    {
    case GamePhase::Lobby:
        return Stage::Unknown;
    case GamePhase::Loading:
        return Stage::WaitingForPlayers;
    case GamePhase::Toy:
    {
        const PlayerState* player = GetLocalPlayer(match);
        return player && player->m_currentState == PlayState::Playing ? Stage::PlayerHittingBall : Stage::Spectating;
    }
    case GamePhase::Results:
        return Stage::LevelResults;
    default:
        throw std::out_of_range("There is no stage for the match's phase");
    }
}

GameManager::Stage GameManager::GetNextStage(const Match& match, std::int64_t now) const
{
    constexpr std::int64_t LongCountdown = 3000; // With the round's number.
    constexpr std::int64_t ShortCountdown = 2000;

    const PlayerState* player = GetLocalPlayer(match);
    if (!player)
        return m_currentStage;
    switch (m_currentStage)
    {
    case Stage::WaitingForPlayers:
    {
        const bool showsNumber = GameModeManager::RoundNumberVisible(match.State());
        const std::int64_t countdown = showsNumber ? LongCountdown : ShortCountdown;
        return m_nextPhaseTimeMS - countdown <= now ? Stage::Countdown : m_currentStage;
    }
    case Stage::PlayerHittingBall: // Another level may have begun without them meanwhile.
    case Stage::Spectating:
        return player->m_currentState == PlayState::Playing ? Stage::PlayerHittingBall : Stage::Spectating;
    case Stage::LevelResults:
    {
        const std::int64_t shown = 1000 * std::int64_t(match.Timings().m_levelResultsTime);
        return m_currentPhaseStartTimeMS + shown <= now ? Stage::GameResults : m_currentStage;
    }
    default:
        return m_currentStage;
    }
}

void GameManager::SetStageState(Stage nextStage)
{
    m_currentStage = nextStage;
    m_onStageChanged.Raise(nextStage);
}

void GameManager::OnGameClosed()
{
    m_currentPhase = GamePhase::Undefined;
    m_currentStage = Stage::Unknown;
}

} // namespace Game
