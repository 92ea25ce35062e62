#pragma once

#include "packages/orvane/services/OnlineService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

// What the back-end gives to a player, maybe only for some places of a leaderboard.
struct Reward
{
    struct Item
    {
        std::int64_t m_type = 0;
        std::int64_t m_quantity = 0;
        std::string m_data;
    };

    static Reward CreateFromDataTree(const Engine::JsonDictionary& data);
    // For the device's copy, in which a reward can't be claimed: the id is left out.
    Engine::JsonDictionary ToDataTree() const;

    std::vector<Item> m_items;
    std::optional<std::int32_t> m_minRank;
    std::optional<std::int32_t> m_maxRank;
    std::optional<std::int32_t> m_partition;
    std::string m_guid; // To claim it by.
};

class RewardService : public OnlineService
{
public:
    struct RewardClaimedData
    {
        std::optional<Reward> m_reward;
        std::optional<ResponseStatus> m_responseStatus; // With RewardNotValid or RewardAlreadyClaimed, say.
    };

    Engine::Task<RewardClaimedData> ClaimReward(std::string guid);

    // Ends with the new reward's id; empty when there is none.
    Engine::Task<std::string> CreateReward(std::int64_t userId, const Reward::Item& item);
};

} // namespace Orvane
