#include "game/screens/match/LevelTimer.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LevelTimer> s_type;

constexpr std::int64_t Second = 1000;
} // namespace

void LevelTimer::SimulationUpdated()
{
    const GameManager& game = Game().m_game;
    const Match& match = Game().m_simulation.GetMatch();
    const bool isVisible = game.CurrentState() == GamePhase::Toy && GameModeManager::TimerVisible(match.State());
    GetGameObject().SetActive(isVisible);
    if (!isVisible)
        return;

    const std::int64_t left = std::max(game.NextPhaseTimeMS() - game.CurrentTimeMS(), std::int64_t(0));
    if (const std::int64_t seconds = left / Second; std::exchange(m_shownSeconds, seconds) != seconds)
        m_playingTimerText->UpdateParameters({seconds});

    const std::int64_t almostUp = match.Content().m_course.m_levelTimeIsAlmostUp * Second - left;
    const float scale = almostUp < 0 ? 1 : m_timesAlmostUpScaleCurve.Evaluate(float(almostUp % Second) / float(Second));
    if (std::exchange(m_shownScale, scale) != scale)
        GetTransform().SetLocalScale({scale, scale, scale});
}

void LevelTimer::Describe(Engine::TypeBuilder<LevelTimer>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LevelTimer::m_playingTimerText, &LevelTimer::m_timesAlmostUpScaleCurve>();
}

} // namespace Game
