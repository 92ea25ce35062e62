#include "game/economy/CurrencyManager.h"

#include "game/data/BalancingManager.h"
#include "game/profile/RIROSave.h"

namespace Game
{

namespace
{

std::string SeenKey(CurrencyTypes type)
{
    return Engine::Format("CurrencySeen_{0}", type);
}

} // namespace

void CurrencyManager::LoadAllCurrencies()
{
    m_currencies.clear();
    for (const CurrencyInstance& currency : RIROSave::Currencies.Get())
        m_currencies[currency.CurrencyType()] = currency;
}

std::int64_t CurrencyManager::GetCurrencyValue(CurrencyTypes targetType) const
{
    const auto found = m_currencies.find(targetType);
    return found == m_currencies.end() ? 0 : found->second.CurrencyValue();
}

std::int64_t CurrencyManager::AddCurrencyValue(std::int64_t deltaValue, CurrencyTypes targetType, bool isCheat)
{
    if (deltaValue <= 0)
        return 0;
    CurrencyInstance& currency = m_currencies.try_emplace(targetType, targetType, 0).first->second;
    currency.AddCurrency(deltaValue);
    Changed(isCheat);
    return GetCurrencyValue(targetType);
}

bool CurrencyManager::TrySpendValue(std::int64_t valueToSpend, CurrencyTypes targetType, bool isCheat)
{
    CurrencyInstance& currency = m_currencies.try_emplace(targetType, targetType, 0).first->second;
    if (!currency.TrySpendCurrency(valueToSpend))
        return false;
    SetCurrencySeen(targetType);
    Changed(isCheat);
    return true;
}

// Whoever listens may fail; the amount is safe by then.
void CurrencyManager::Changed(bool isCheat)
{
    std::vector<CurrencyInstance> currencies;
    for (const auto& [type, currency] : m_currencies)
        currencies.push_back(currency);
    RIROSave::Currencies.Set(currencies);
    m_onCurrencyCountChanged.Raise(isCheat);
}

// ---- Badges ---------------------------------------------------------------------------------------------------------

void CurrencyManager::SetCurrencySeen(CurrencyTypes type) const
{
    PlayerProfile::SetLong(SeenKey(type), GetCurrencyValue(type));
}

bool CurrencyManager::BadgePrice(std::int64_t price, CurrencyTypes currency) const
{
    return GetCurrencyValue(currency) >= price && PlayerProfile::GetLong(SeenKey(currency), 0) < price;
}

// Those of the first time that somebody asks: the store keeps its chests until the game starts anew.
const std::map<std::string, std::int32_t, std::less<>>& CurrencyManager::GetPurchasableChests()
{
    if (!m_purchasableChests)
    {
        m_purchasableChests.emplace();
        for (const ChestDefinition& chest : m_balancing.Get<ChestBalancingData>().Data())
            if (chest.m_price > 0)
                m_purchasableChests->emplace(chest.m_chestID, chest.m_price);
    }
    return *m_purchasableChests;
}

bool CurrencyManager::ShouldBadgeChest(std::string_view chestID)
{
    const auto& chests = GetPurchasableChests();
    const auto chest = chests.find(chestID);
    return chest != chests.end() && BadgePrice(chest->second, CurrencyTypes::PREMIUM);
}

bool CurrencyManager::ShouldBadgeStore()
{
    return std::ranges::any_of(
        GetPurchasableChests(), [this](const auto& chest) { return BadgePrice(chest.second, CurrencyTypes::PREMIUM); });
}

} // namespace Game
