#pragma once

#include "game/data/PrizeInstance.h"

#include <span>
#include <vector>

namespace Game
{

// What a prize of each kind consists of. The text names it in analytics.
namespace Prizes
{

PrizeInstance SoftCurrency(std::int32_t quantity);
PrizeInstance Boost(BoostType type, std::int32_t quantity);
PrizeInstance PlayerLevel(std::int32_t quantity);
PrizeInstance PlayerXP(std::int32_t quantity);

} // namespace Prizes

// Prizes that are won together. Those of the same thing are one, in the place of the first.
class RewardInstance
{
public:
    RewardInstance() = default;
    explicit RewardInstance(std::span<const PrizeInstance> prizes);

    std::span<const PrizeInstance> GetPrizes() const { return m_prizes; }
    bool IsNotEmpty() const { return !m_prizes.empty(); }
    // With the coins that come in place of cosmetic items.
    std::int32_t TotalCoinValue() const;

    RewardInstance& operator+=(const RewardInstance& other);

private:
    void Add(const PrizeInstance& prize);

    std::vector<PrizeInstance> m_prizes;
};

} // namespace Game
