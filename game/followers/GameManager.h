#pragma once

#include "engine/events/Event.h"
#include "engine/text/EnumNames.h"
#include "game/match/GamePhase.h"
#include "packages/core/singletons/Singleton.h"

#include <algorithm>

namespace Rollback
{
class RollbackTime;
} // namespace Rollback

namespace Game
{

class BoostManager;
class Match;
class RIROSimulation;

// Tells the screens where the match is. Its stages are finer than the phases, and keep to what the local player sees.
class GameManager : public Core::Singleton<GameManager>
{
public:
    enum class Stage : int
    {
        Unknown = 0,
        LoadingPhase = 1,
        WaitingForPlayers = 2,
        Countdown = 3,
        ToyPhase = 4,
        PlayerHittingBall = 5,
        Spectating = 6,
        GameResultsPhase = 7,
        LevelResults = 8,
        GameResults = 9
    };
    friend constexpr auto EnumNames(Stage) { return Engine::NamesBetween<Stage::Unknown, Stage::GameResults>(); }

    GamePhase CurrentState() const { return m_currentPhase; }
    Stage CurrentStage() const { return m_currentStage; }

    // On the match's clock. Countdowns show these seconds: they are 0 only once the phase is over.
    std::int64_t SecondsUntilNextPhase() const
    {
        return std::max(m_nextPhaseTimeMS - m_currentTimeMS + 999, std::int64_t(0)) / 1000;
    }
    std::int64_t NextPhaseTimeMS() const { return m_nextPhaseTimeMS; }
    std::int64_t CurrentPhaseStartTimeMS() const { return m_currentPhaseStartTimeMS; }
    std::int64_t CurrentTimeMS() const { return m_currentTimeMS; }

    // Raised in this order. While the stage changes, the phase is still the old one.
    Engine::Event<Stage>& OnStageChanged() { return m_onStageChanged; }
    Engine::Event<>& OnGamePhaseChanged() { return m_onGamePhaseChanged; }
    Engine::Event<>& OnSimulationUpdated() { return m_onSimulationUpdated; }

    // For whoever runs the match: after each engine frame in which it went on, and when the player has left it.
    void SimulationUpdated(RIROSimulation& simulation, const Rollback::RollbackTime& time, BoostManager& boosts);
    void OnGameClosed();
    void SetStageState(Stage nextStage);

private:
    Stage GetFirstStage(const Match& match) const;
    Stage GetNextStage(const Match& match, std::int64_t now) const;

    GamePhase m_currentPhase = GamePhase::Undefined;
    Stage m_currentStage = Stage::Unknown;
    std::int64_t m_nextPhaseTimeMS = 0;
    std::int64_t m_currentPhaseStartTimeMS = 0;
    std::int64_t m_currentTimeMS = 0;
    Engine::Event<Stage> m_onStageChanged;
    Engine::Event<> m_onGamePhaseChanged;
    Engine::Event<> m_onSimulationUpdated;
};

} // namespace Game
