/*
 * Finds what buyers of an offer would lose between an earlier and a later set of reward rows. Both
 * sets go through CollectItems, which files an offer's reward and the row of its former items
 * under one name, so an item that moved from the one to the other isn't lost. FindLostItems then
 * looks up the earlier items among the later ones, offer by offer.
 */
#include "tools/check_content/checker/LostItems.h"

#include "engine/text/Format.h"

#include <set>

namespace Tools
{

using Game::PrizeDefinition;
using Game::RewardDefinition;

namespace
{

using Item = std::pair<std::int32_t, std::int32_t>; // Its type and id.

// By the offer's reward. What is drawn by chance is nobody's claim.
std::map<std::string, std::set<Item>> CollectItems(std::span<const RewardDefinition> rows)
{
    std::map<std::string, std::set<Item>> items;
    for (const RewardDefinition& row : rows)
    {
        const std::string& id = row.m_rewardID;
        const bool isFormer = id.ends_with(Game::RewardBalancingData::FORMER);
        // With "X" as an offer, the row "X" plus FORMER is filed under "X" as well, and the set
        // drops items that both rows have.
        auto& known = items[isFormer ? id.substr(0, id.size() - Game::RewardBalancingData::FORMER.size()) : id];
        // Zero is a valid type or id; a negative one leaves the prize out.
        for (const PrizeDefinition& prize : row.GetNonConsumableRewards().m_prizes)
            if (prize.m_prizeData >= 0 && prize.m_prizeSecondaryData >= 0)
                known.emplace(prize.m_prizeData, prize.m_prizeSecondaryData);
    }
    return items;
}

} // namespace

std::vector<std::string> FindLostItems(
    std::span<const RewardDefinition> earlier, std::span<const RewardDefinition> later,
    const std::function<bool(const std::string& rewardID)>& isSold)
{
    std::vector<std::string> faults;
    const auto kept = CollectItems(later);
    for (const auto& [id, items] : CollectItems(earlier))
    {
        const auto offer = kept.find(id);
        std::string lost;
        for (const Item& item : items)
            if (offer != kept.end() && !offer->second.contains(item))
                lost += Engine::Format(" {0},{1},{2}", Game::PrizeType::Customisation, item.first, item.second);
        // Only offers that lost something are asked about, and one line holds all their lost
        // items.
        if (!lost.empty() && isSold(id))
            faults.push_back(Engine::Format(
                "Rewards.json: {0}: who has bought it can't get back what {0}{1} lacks:{2}", id,
                Game::RewardBalancingData::FORMER, lost));
    }
    return faults;
}

} // namespace Tools
