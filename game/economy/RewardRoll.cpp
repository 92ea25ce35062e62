#include "game/economy/RewardRoll.h"

#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/PrizeRandom.h"
#include "game/player/NUFManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::REWARDS;

namespace
{

constexpr std::int32_t ANY = -1;

// Wide ranges of rarities first: narrow ones then have items left.
auto RowOrder(const PrizeDefinition& row)
{
    const bool isDuplicate = row.m_type == PrizeType::Duplicate;
    return std::tuple(
        row.m_type, isDuplicate ? row.m_prizeData - row.m_prizeSecondaryData : 0, isDuplicate ? -row.m_prizeData : 0);
}

// Within a type, items come last, and the rarest of them first.
auto PrizeOrder(const PrizeInstance& prize)
{
    const bool isItem = HasCustomization(prize);
    const AVisualDefinition* item = isItem ? GetDefinition(GetCustomization(prize)) : nullptr;
    return std::tuple(prize.m_type, isItem, item ? -int(item->m_rarity) : 0);
}

template<class Map>
void Remove(Map& items, Customization item)
{
    for (auto& [key, list] : items)
        if (const auto found = std::ranges::find(list, item); found != list.end())
            list.erase(found);
    std::erase_if(items, [](const auto& entry) { return entry.second.empty(); });
}

// Seasonal items and the like aren't found by chance.
std::map<CustomizationType, std::vector<Customization>> GetMissingByType()
{
    std::map<CustomizationType, std::vector<Customization>> items =
        CustomizationUtils::GetAcquirableCustomizationsByType();
    for (auto& [type, list] : items)
        std::erase_if(
            list, [](Customization item) { return GetDefinition(item)->m_rarity > CustomizationRarity::Legendary; });
    return items;
}

class Roll
{
public:
    Roll(const RewardDefinition& reward, std::int32_t seed, const BalancingManager& balancing)
        : m_settings(balancing.GetSettings<DuplicatesSettings>()),
          m_random(seed),
          m_isBoughtChest(reward.m_rewardID.starts_with("coin_chest_reward_"))
    {
        if (m_isBoughtChest)
            Log::Info(REWARDS, "Bought Chest, potential NUF free customization");
    }

    void Add(const PrizeDefinition& row);
    RewardInstance Finish();

private:
    std::int32_t RandomizeQuantity(const PrizeDefinition& row)
    {
        return m_random.Next(row.m_minQuantity, std::max(row.m_maxQuantity, row.m_minQuantity) + 1);
    }
    template<class T>
    const T& Pick(const std::vector<T>& list)
    {
        return list[std::size_t(m_random.Next(std::int32_t(list.size())))];
    }

    std::optional<Customization> PickCustomization(const PrizeDefinition& row);
    void AddCustomization(const PrizeDefinition& row);
    void AddDuplicates(const PrizeDefinition& row);
    std::int32_t AddFreeCustomization();
    std::optional<Customization> PickForDuplicates(const PrizeDefinition& row);
    std::int32_t AddCopies(Customization item, std::int32_t count);
    void AddBoosts(const PrizeDefinition& row);

    const DuplicatesSettings& m_settings;
    PrizeRandom m_random;
    bool m_isBoughtChest;
    bool m_hasFreeCustomization = false;
    std::map<CustomizationType, std::vector<Customization>> m_unlockablesByType = GetMissingByType();
    std::map<CustomizationRarity, std::vector<Customization>> m_unlockablesByRarity =
        CustomizationUtils::GetAcquirableCustomizationsByRarity();
    std::vector<Customization> m_duplicates; // An item as often as copies of it were dealt.
    std::vector<PrizeInstance> m_prizes;
};

void Roll::Add(const PrizeDefinition& row)
{
    switch (row.m_type)
    {
    case PrizeType::Customisation:
        return AddCustomization(row);
    case PrizeType::Duplicate:
        return AddDuplicates(row);
    case PrizeType::Boost:
        return AddBoosts(row);
    case PrizeType::SoftCurrency:
        return m_prizes.push_back(Prizes::SoftCurrency(RandomizeQuantity(row)));
    case PrizeType::PlayerLevel:
        return m_prizes.push_back(Prizes::PlayerLevel(RandomizeQuantity(row)));
    case PrizeType::PlayerXP:
        return m_prizes.push_back(Prizes::PlayerXP(RandomizeQuantity(row)));
    }
}

RewardInstance Roll::Finish()
{
    if (m_hasFreeCustomization)
        NUFManager::IncrementNUFChestsBought();
    std::ranges::stable_sort(m_prizes, {}, PrizeOrder);
    return RewardInstance(m_prizes);
}

// ---- Whole items ----------------------------------------------------------------------------------------------------

std::optional<Customization> Roll::PickCustomization(const PrizeDefinition& row)
{
    const bool isAnyType = row.m_prizeData == ANY;
    if (!isAnyType && row.m_prizeSecondaryData != ANY)
        return Customization{CustomizationType(row.m_prizeData), row.m_prizeSecondaryData};

    std::vector<CustomizationType> types;
    for (const auto& [type, items] : m_unlockablesByType)
        if (!items.empty() && (isAnyType || int(type) == row.m_prizeData))
            types.push_back(type);
    if (types.empty())
        return std::nullopt;
    return Pick(m_unlockablesByType.at(isAnyType ? Pick(types) : types.front()));
}

void Roll::AddCustomization(const PrizeDefinition& row)
{
    const std::optional<Customization> item = PickCustomization(row);
    if (!item)
        return;
    Remove(m_unlockablesByType, *item);
    Remove(m_unlockablesByRarity, *item);
    m_prizes.push_back(
        {PrizeType::Customisation, int(item->m_type), item->m_id, 1, CustomizationUtils::GetANXString(*item, false)});
}

// ---- Copies of items ------------------------------------------------------------------------------------------------

// Packets are whole, so the last one may bring more than was drawn.
void Roll::AddDuplicates(const PrizeDefinition& row)
{
    std::int32_t total = RandomizeQuantity(row);
    total -= AddFreeCustomization();
    while (total > 0)
    {
        const std::optional<Customization> item = PickForDuplicates(row);
        if (!item)
            return Log::Error(REWARDS, "There are no cosmetic items for copies");
        total -= AddCopies(*item, std::max(m_settings.GetRewardSize(GetDefinition(*item)->m_rarity), 1));
    }
}

std::int32_t Roll::AddFreeCustomization()
{
    const bool isNUFChest = m_isBoughtChest && !m_hasFreeCustomization && NUFManager::NextChestBoughtIsNUFChest();
    Log::Info(REWARDS, "IsNufChest: {0}", isNUFChest);
    if (!isNUFChest)
        return 0;
    for (const auto& [rarity, items] : m_unlockablesByRarity)
    {
        std::vector<Customization> candidates;
        std::ranges::copy_if(
            items, std::back_inserter(candidates),
            [](Customization item)
            {
                return item.m_type == NUFManager::NextNUFChestCustomization() &&
                       !CustomizationUtils::IsCustomizationUnlocked(item);
            });
        if (candidates.empty())
            continue;
        const Customization item = Pick(candidates);
        m_duplicates.push_back(item);
        m_hasFreeCustomization = true;
        return AddCopies(item, m_settings.GetDuplicatesRequiredToUnlock(rarity));
    }
    Log::Info(REWARDS, "No possible NUF rewards");
    return 0;
}

// Only so many different items come in one chest. From then on, those that have come get more.
std::optional<Customization> Roll::PickForDuplicates(const PrizeDefinition& row)
{
    const auto min = CustomizationRarity(row.m_prizeData);
    const auto max = CustomizationRarity(row.m_prizeSecondaryData);
    if (std::ssize(m_duplicates) >= m_settings.m_maxDuplicateTypesPerChest)
    {
        std::vector<Customization> candidates;
        std::ranges::copy_if(
            m_duplicates, std::back_inserter(candidates),
            [min, max](Customization item)
            {
                const CustomizationRarity rarity = GetDefinition(item)->m_rarity;
                return min <= rarity && rarity <= max;
            });
        if (!candidates.empty())
            return Pick(candidates);
    }
    const CustomizationRarity rarity =
        m_settings.GetRandomRarity(min, max, [this](std::int32_t end) { return m_random.Next(end); });
    const auto ofRarity = m_unlockablesByRarity.find(rarity);
    if (ofRarity == m_unlockablesByRarity.end() || ofRarity->second.empty())
        return std::nullopt;
    return m_duplicates.emplace_back(Pick(ofRarity->second));
}

std::int32_t Roll::AddCopies(Customization item, std::int32_t count)
{
    m_prizes.push_back(
        {PrizeType::Duplicate, int(item.m_type), item.m_id, count, CustomizationUtils::GetANXString(item, true)});
    return count;
}

// ---- Boosts ---------------------------------------------------------------------------------------------------------

void Roll::AddBoosts(const PrizeDefinition& row)
{
    for (std::int32_t count = RandomizeQuantity(row); count > 0; --count)
    {
        const std::int32_t index = row.m_prizeData == ANY ? m_random.Next(int(AllBoosts.size())) : row.m_prizeData;
        m_prizes.push_back(Prizes::Boost(AllBoosts.at(std::size_t(index)), 1));
    }
}

} // namespace

bool Exists(const PrizeDefinition& prize)
{
    const auto [type, data, item] = std::tuple(prize.m_type, prize.m_prizeData, prize.m_prizeSecondaryData);
    const bool isOneItem = type == PrizeType::Customisation && data != ANY && item != ANY;
    return prize.IsKnown() && (!isOneItem || GetDefinition({CustomizationType(data), item}));
}

RewardInstance RollReward(const RewardDefinition& reward, std::int32_t seed, const BalancingManager& balancing)
{
    Roll roll(reward, seed, balancing);
    std::vector<PrizeDefinition> rows = reward.m_prizes;
    std::ranges::stable_sort(rows, {}, RowOrder);
    for (const PrizeDefinition& row : rows)
    {
        if (Exists(row))
            roll.Add(row);
        else
            Log::Error(
                REWARDS, "{0}: there is no {1} {2}, {3}", reward.m_rewardID, row.m_type, row.m_prizeData,
                row.m_prizeSecondaryData);
    }
    return roll.Finish();
}

} // namespace Game
