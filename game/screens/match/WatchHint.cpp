#include "game/screens/match/WatchHint.h"

#include "game/followers/GameManager.h"
#include "game/match/RIROSimulation.h"
#include "game/profile/RIROSave.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<WatchHint> s_type;
} // namespace

void WatchHint::SimulationUpdated()
{
    const PlayerCollection& players = Game().m_simulation.State().m_players;
    const auto isPlaying = [&](const PlayerState& player)
    { return players.IsPlayerCurrentlyPlaying(player.m_orvaneId); };
    GetGameObject().SetActive(
        Game().m_game.CurrentStage() == GameManager::Stage::Spectating && !RIROSave::HasWatchedOthers.Get() &&
        std::ranges::any_of(players.PlayerStates(), isPlaying));
}

} // namespace Game
