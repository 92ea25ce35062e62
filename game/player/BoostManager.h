#pragma once

#include "engine/events/Event.h"
#include "game/utils/Enumerations.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

#include <array>
#include <vector>

namespace Game
{

class Ball;
class BalancingManager;
class RIROSimulation;

// The boosts that the local player owns, and the way to arm one. In a match the counts follow its state.
class BoostManager : public Core::Singleton<BoostManager>, public Core::ISingletonInitialiser<BalancingManager>
{
public:
    Engine::Task<bool> Initialise(BalancingManager& balancing) override;

    // From the profile.
    void LoadCachedValues();

    std::int32_t GetBoostCount(BoostType type) const { return m_boostCounts.at(std::size_t(type) - 1); }
    std::vector<std::int32_t> GetBoostCountArray() const { return {m_boostCounts.begin(), m_boostCounts.end()}; }
    // Also in the profile.
    void SaveBoostValue(BoostType type, std::int32_t count);
    // The new count.
    std::int32_t AddBoosts(BoostType type, std::int32_t count);

    // None takes the armed one off. False when the player has no such boost, or no ball at rest.
    bool SetBoost(RIROSimulation& simulation, BoostType type);

    // With the one that is armed, when that or a count has changed.
    Engine::Event<BoostType>& OnBoostChanged() { return m_onBoostChanged; }

private:
    std::array<std::int32_t, 3> m_boostCounts{}; // Speed, Wings, Bounce.
    Engine::Event<BoostType> m_onBoostChanged;
};

} // namespace Game
