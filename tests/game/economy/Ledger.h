#pragma once

#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/profile/RIROSave.h"

#include <gtest/gtest.h>

namespace Game
{

// What a player should have, counted from the prizes alone.
struct Ledger
{
    std::int64_t m_coins = 0;
    std::map<int, int> m_boosts = {{1, 5}, {2, 5}, {3, 5}};
    std::map<Customization, int> m_copies;
    std::set<Customization> m_items;
    std::size_t m_chestCount = 0;
    int m_levels = 0;

    bool operator==(const Ledger&) const = default;

    // What the profile says.
    static Ledger Of(const Economy& economy)
    {
        using enum CustomizationType;
        Ledger ledger;
        ledger.m_coins = economy.m_currency.Coins();
        for (auto& [type, count] : ledger.m_boosts)
            count = RIROSave::GetBoost(BoostType(type));
        for (const Customization& item : RIROSave::GetCustomizationsWithDuplicates())
            ledger.m_copies[item] = RIROSave::GetDuplicates(item);
        for (const auto& [type, owned] :
             {std::pair(Balls, &RIROSave::BallsOwned), std::pair(Flags, &RIROSave::FlagsOwned),
              std::pair(Trails, &RIROSave::BallTrailsOwned), std::pair(GoalVFX, &RIROSave::GoalVFXOwned)})
            for (const std::int32_t id : owned->Get())
                ledger.m_items.insert({type, id});
        ledger.m_chestCount = economy.m_chests.ChestInstances().size();
        ledger.m_levels = PlayerLevelManager::PlayerLevel() - 1;
        return ledger;
    }

    friend std::ostream& operator<<(std::ostream& out, const Ledger& ledger)
    {
        out << ledger.m_coins << " coins, boosts";
        for (const auto& [type, count] : ledger.m_boosts)
            out << " " << count;
        for (const auto& [item, count] : ledger.m_copies)
            out << ", " << count << " copies of " << int(item.m_type) << "-" << item.m_id;
        return out << ", " << ledger.m_items.size() << " items, " << ledger.m_chestCount << " chests, "
                   << ledger.m_levels << " levels";
    }

    void Add(const PrizeInstance& prize)
    {
        const Customization item = GetCustomization(prize);
        if (prize.m_type == PrizeType::SoftCurrency)
            m_coins += prize.m_quantity;
        else if (prize.m_type == PrizeType::Boost)
            m_boosts[prize.m_data] += prize.m_quantity;
        else if (prize.m_type == PrizeType::Customisation)
            Unlock(item);
        else if (prize.m_type == PrizeType::Duplicate)
        {
            const int needed = CustomizationUtils::GetRequiredDuplicatesForCustomization(item);
            EXPECT_FALSE(m_items.contains(item));
            m_copies[item] += prize.m_quantity;
            EXPECT_LE(m_copies[item], needed);
            if (m_copies[item] == needed)
                Unlock(item);
        }
    }

private:
    void Unlock(Customization item)
    {
        m_items.insert(item);
        m_copies.erase(item);
    }
};

} // namespace Game
