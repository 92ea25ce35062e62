#include "game/player/BoostManager.h"

#include "game/match/RIROSimulation.h"
#include "game/profile/RIROSave.h"

namespace Game
{

Engine::Task<bool> BoostManager::Initialise(BalancingManager&)
{
    LoadCachedValues();
    co_return true;
}

void BoostManager::LoadCachedValues()
{
    for (const BoostType type : {BoostType::Speed, BoostType::Wings, BoostType::Bounce})
        m_boostCounts.at(std::size_t(type) - 1) = RIROSave::GetBoost(type);
}

void BoostManager::SaveBoostValue(BoostType type, std::int32_t count)
{
    m_boostCounts.at(std::size_t(type) - 1) = count;
    RIROSave::SaveBoost(type, count);
}

std::int32_t BoostManager::AddBoosts(BoostType type, std::int32_t count)
{
    SaveBoostValue(type, GetBoostCount(type) + count);
    return GetBoostCount(type);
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
