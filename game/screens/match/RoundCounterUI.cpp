#include "game/screens/match/RoundCounterUI.h"

#include "engine/objects/Values.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RoundCounterUI> s_type;
} // namespace

void RoundCounterUI::SimulationUpdated()
{
    const GameState& state = Game().m_simulation.State();
    const int round = state.m_totalCompletedLevels + 1;
    GetGameObject().SetActive(GameModeManager::RoundNumberVisible(state) && !Game().m_rules.IsFinalLevel(state));
    if (std::exchange(m_shownRound, round) != round)
        m_roundText->UpdateParameters({std::int64_t(round), std::int64_t(Game().m_rules.LevelsToPlay(state))});
}

void RoundCounterUI::Describe(Engine::TypeBuilder<RoundCounterUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RoundCounterUI::m_roundText>();
}

} // namespace Game
