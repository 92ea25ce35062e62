#pragma once

#include "game/economy/RewardInstance.h"

#include <memory>

namespace Game
{

class ChestInstance;
struct ChestDefinition;

// A chest as popups show it: one that the player has, or one of the store's.
struct ChestInfo
{
    enum class ChestState : int
    {
        Unknown = 0,
        Unopened = 1,
        Blocked = 2, // Another one is being opened.
        Opening = 3,
        Completed = 4,
        Purchasable = 5,
        AdReward = 6
    };

    const ChestDefinition* m_definition = nullptr;
    std::shared_ptr<const ChestInstance> m_instance = {};
    ChestState m_state = ChestState::Unknown;
};

// What the trigger "RewardPopup" brings: the prizes, which the player has by then, and the chest that they came from.
struct RewardPopupContext
{
    RewardInstance m_reward;
    ChestInfo m_chest;
};

} // namespace Game
