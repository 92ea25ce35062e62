#include "game/economy/RewardInstance.h"

#include "game/utils/ConstUtils.h"

namespace Game
{

namespace
{
constexpr std::int32_t NONE = PrizeInstance::NONE;
} // namespace

PrizeInstance Prizes::SoftCurrency(std::int32_t quantity)
{
    return {PrizeType::SoftCurrency, NONE, NONE, quantity, "Premium"};
}

PrizeInstance Prizes::Boost(BoostType type, std::int32_t quantity)
{
    return {PrizeType::Boost, std::int32_t(type), NONE, quantity, std::string(ConstUtils::GetString(type))};
}

PrizeInstance Prizes::PlayerLevel(std::int32_t quantity)
{
    return {PrizeType::PlayerLevel, NONE, NONE, quantity, "PlayerLevel"};
}

PrizeInstance Prizes::PlayerXP(std::int32_t quantity)
{
    return {PrizeType::PlayerXP, NONE, NONE, quantity, "PlayerXP"};
}

RewardInstance::RewardInstance(std::span<const PrizeInstance> prizes)
{
    for (const PrizeInstance& prize : prizes)
        Add(prize);
}

void RewardInstance::Add(const PrizeInstance& prize)
{
    const auto thing = [](const PrizeInstance& p) { return std::tuple(p.m_type, p.m_data, p.m_secondaryData); };
    const auto same = std::ranges::find(m_prizes, thing(prize), thing);
    if (same == m_prizes.end())
        return m_prizes.push_back(prize);
    same->m_quantity += prize.m_quantity;
    same->m_analyticsText = prize.m_analyticsText;
}

std::int32_t RewardInstance::TotalCoinValue() const
{
    std::int32_t total = 0;
    for (const PrizeInstance& prize : m_prizes)
        total += prize.m_type == PrizeType::SoftCurrency ? prize.m_quantity : 0;
    return total;
}

RewardInstance& RewardInstance::operator+=(const RewardInstance& other)
{
    for (const PrizeInstance& prize : other.m_prizes)
        Add(prize);
    return *this;
}

} // namespace Game
