#pragma once

#include "game/data/BalancingTable.h"

namespace Game
{

struct ChestDefinition : BalancingRow
{
    enum class ChestType : int
    {
        Bronze = 0,
        Silver = 1,
        Gold = 2
    };
    friend constexpr auto EnumNames(ChestType) { return Engine::NamesBetween<ChestType::Bronze, ChestType::Gold>(); }

    std::string m_chestID;
    ChestType m_type = ChestType::Bronze;
    std::string m_rewardID;
    std::int32_t m_price = 0; // In coins; without a price it isn't for sale.
    float m_timeToOpen = 0;   // In seconds.

    void Visit(Engine::Archive& archive);
    const std::string& SortKey() const { return m_chestID; }
};

class ChestBalancingData : public BalancingTable<ChestDefinition>
{
public:
    static constexpr std::string_view NAME = "Chests";
    // The one that new players are led to buy.
    static constexpr std::string_view FIRST_TO_BUY = "coin_chest_1";

    // Null for an unknown id.
    const ChestDefinition* GetChest(std::string_view chestID) const;
    std::vector<std::string> GetAllIds() const { return Distinct(&ChestDefinition::m_chestID); }
};

// A chest that the player may get.
struct GachaChestDefinition : BalancingRow
{
    std::string m_chestID;
    float m_weight = 0; // How likely it is, compared to the others.

    void Visit(Engine::Archive& archive);
    const std::string& SortKey() const { return m_chestID; }
};

class GachaChestTable : public BalancingTable<GachaChestDefinition>
{
public:
    // Drawn by weight, unless there is only one; empty when there is none.
    std::string GetRandomChestID() const;
};

// What is won in a match.
class EarnedChestBalancingData : public GachaChestTable
{
public:
    static constexpr std::string_view NAME = "EarnedChests";
    static constexpr bool IS_REQUIRED = false;
};

class FreeChestBalancingData : public GachaChestTable
{
public:
    static constexpr std::string_view NAME = "FreeChests";
};

// What a new player wins, one after another.
class NUFChestBalancingData : public BalancingTable<GachaChestDefinition>
{
public:
    static constexpr std::string_view NAME = "NUFChests";
    static constexpr bool IS_REQUIRED = false;

    // Empty behind the last.
    std::string GetChestID(std::size_t index) const;
};

} // namespace Game
