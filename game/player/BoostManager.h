#pragma once

#include "engine/events/Event.h"
#include "game/profile/RIROSave.h"
#include "packages/core/singletons/Singleton.h"

#include <vector>

namespace Game
{

class Ball;
class RIROSimulation;

// The boosts that the local player owns, and the way to arm one. In a match the counts follow its state.
class BoostManager : public Core::Singleton<BoostManager>
{
public:
    // As the profile has them, but no more than matches take. The array is in the order of AllBoosts.
    std::int32_t GetBoostCount(BoostType type) const;
    std::vector<std::int32_t> GetBoostCountArray() const;
    void SaveBoostValue(BoostType type, std::int32_t count) { RIROSave::SaveBoost(type, count); }
    // The new count.
    std::int32_t AddBoosts(BoostType type, std::int32_t count);

    // None takes the armed one off. False when the player has no such boost, or no ball at rest.
    bool SetBoost(RIROSimulation& simulation, BoostType type);

    // With the one that is armed, when that or a count has changed.
    Engine::Event<BoostType>& OnBoostChanged() { return m_onBoostChanged; }

private:
    Engine::Event<BoostType> m_onBoostChanged;
};

} // namespace Game
