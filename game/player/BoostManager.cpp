#include "game/player/BoostManager.h"

#include "game/match/RIROSimulation.h"

namespace Game
{

std::int32_t BoostManager::GetBoostCount(BoostType type) const
{
    return std::clamp(RIROSave::GetBoost(type), 0, PlayerInput::MaxBoosts);
}

std::int32_t BoostManager::AddBoosts(BoostType type, std::int32_t count)
{
    const std::int32_t space = PlayerInput::MaxBoosts - GetBoostCount(type);
    return RIROSave::AddBoost(type, std::min(count, space));
}

std::vector<std::int32_t> BoostManager::GetBoostCountArray() const
{
    std::vector<std::int32_t> counts;
    std::ranges::transform(
        AllBoosts, std::back_inserter(counts), [this](BoostType type) { return GetBoostCount(type); });
    return counts;
}

bool BoostManager::SetBoost(RIROSimulation& simulation, BoostType type)
{
    const Ball* ball = simulation.LocalBall();
    if (!ball || !ball->IsBallAtRest() || (type != BoostType::None && GetBoostCount(type) <= 0))
        return false;
    PlayerInput action;
    action.m_type = PlayerInput::InputType::BoostChanged;
    action.m_boostType = type;
    simulation.QueueAction(action);
    m_onBoostChanged.Raise(type);
    return true;
}

} // namespace Game
