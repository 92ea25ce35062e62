#include "game/screens/match/GoalBanner.h"

#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<GoalBanner> s_type;
} // namespace

void GoalBanner::SimulationUpdated()
{
    constexpr int OwnTexts = 3; // Many languages count the first places in a way of their own.

    const int place = Place();
    if (std::exchange(m_shownPlace, place) == place)
        return;
    if (place > 0)
        m_placeText->SetText(
            "toy.place_" + (place > OwnTexts ? "later" : std::to_string(place)), {std::int64_t(place)});
    GetGameObject().SetActive(place > 0);
}

// 0 while the ball is on its way, and between the levels.
int GoalBanner::Place() const
{
    const LeaderboardManager& leaderboard = Game().m_leaderboard;
    const LeaderboardEntry* local = leaderboard.GetUserLeaderboardEntry(Game().m_simulation.GetMatch().LocalPlayerId());
    if (Game().m_game.CurrentState() != GamePhase::Toy || !local || !local->DidFinish())
        return 0;
    const auto isBefore = [&](const LeaderboardEntry& entry) { return LeaderboardManager::BySinkOrder(entry, *local); };
    return int(std::ranges::count_if(leaderboard.Entries(), isBefore)) + 1;
}

void GoalBanner::Describe(Engine::TypeBuilder<GoalBanner>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&GoalBanner::m_placeText>();
}

} // namespace Game
