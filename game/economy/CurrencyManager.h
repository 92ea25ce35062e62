#pragma once

#include "engine/events/Event.h"
#include "game/economy/CurrencyInstance.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Game
{

class BalancingManager;

// How much the player has of each currency, and which of the things that it buys the player should be told about. The
// amounts are in the profile, and nowhere else.
class CurrencyManager
{
public:
    explicit CurrencyManager(const BalancingManager& balancing) : m_balancing(balancing) {}

    static std::int64_t GetCurrencyValue(CurrencyTypes targetType);
    // The new amount; 0 when there was nothing to add.
    std::int64_t AddCurrencyValue(std::int64_t deltaValue, CurrencyTypes targetType, bool isCheat = false);
    // False when there isn't so much. Nothing changes then.
    bool TrySpendValue(std::int64_t valueToSpend, CurrencyTypes targetType, bool isCheat = false);

    std::int64_t Coins() const { return GetCurrencyValue(CurrencyTypes::PREMIUM); }
    void AddCoins(std::int64_t count) { AddCurrencyValue(count, CurrencyTypes::PREMIUM); }

    // With whether a developer made the change.
    Engine::Event<bool>& OnCurrencyCountChanged() { return m_onCurrencyCountChanged; }

    // A chest gets a badge when the coins have come to suffice for it since the player last spent some or looked at the
    // store; and the store, when any of its chests has one.
    bool ShouldBadgeChest(std::string_view chestID);
    bool ShouldBadgeStore();
    void OnStoreClosed();

private:
    using Currencies = std::map<CurrencyTypes, CurrencyInstance>;
    static Currencies LoadAllCurrencies();
    void Save(const Currencies& currencies, bool isCheat);
    bool BadgePrice(std::int64_t price, CurrencyTypes currency) const;
    const std::map<std::string, std::int32_t, std::less<>>& GetPurchasableChests();

    const BalancingManager& m_balancing;
    std::optional<std::map<std::string, std::int32_t, std::less<>>> m_purchasableChests; // Their prices.
    Engine::Event<bool> m_onCurrencyCountChanged;
};

} // namespace Game
