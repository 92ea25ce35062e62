#include "game/screens/match/ResultsLeaveGameBadge.h"

#include "engine/objects/Values.h"
#include "game/economy/Economy.h"
#include "game/followers/GameManager.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ResultsLeaveGameBadgeComponent> s_type;
} // namespace

void ResultsLeaveGameBadgeComponent::OnStart()
{
    GameManager& game = RIROPopup::Of(*this).Game().m_game;
    Listen(
        game.OnGamePhaseChanged(),
        [this, &game]
        {
            if (game.CurrentState() == GamePhase::Results)
                Refresh();
        });
}

bool ResultsLeaveGameBadgeComponent::ShouldBadge()
{
    const ChestManager& chests = RIROPopup::Of(*this).Game().m_economy.m_chests;
    return chests.HasReadyChest() || (!chests.ChestInstances().empty() && !chests.HasRunningTracker());
}

} // namespace Game
