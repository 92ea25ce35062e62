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

CurrencyManager::Currencies CurrencyManager::LoadAllCurrencies()
{
    Currencies currencies;
    for (const CurrencyInstance& currency : RIROSave::Currencies.Get())
        currencies[currency.CurrencyType()] = currency;
    return currencies;
}

std::int64_t CurrencyManager::GetCurrencyValue(CurrencyTypes targetType)
{
    return LoadAllCurrencies()[targetType].CurrencyValue();
}

std::int64_t CurrencyManager::AddCurrencyValue(std::int64_t deltaValue, CurrencyTypes targetType, bool isCheat)
{
    if (deltaValue <= 0)
        return 0;
    Currencies currencies = LoadAllCurrencies();
    currencies.try_emplace(targetType, targetType, 0).first->second.AddCurrency(deltaValue);
    Save(currencies, isCheat);
    return GetCurrencyValue(targetType);
}

bool CurrencyManager::TrySpendValue(std::int64_t valueToSpend, CurrencyTypes targetType, bool isCheat)
{
    Currencies currencies = LoadAllCurrencies();
    if (!currencies.try_emplace(targetType, targetType, 0).first->second.TrySpendCurrency(valueToSpend))
        return false;
    PlayerProfile::SetLong(SeenKey(targetType), currencies[targetType].CurrencyValue());
    Save(currencies, isCheat);
    return true;
}

// Whoever listens may fail; the amount is safe by then.
void CurrencyManager::Save(const Currencies& currencies, bool isCheat)
{
    std::vector<CurrencyInstance> saved;
    for (const auto& [type, currency] : currencies)
        saved.push_back(currency);
    RIROSave::Currencies.Set(saved);
    m_onCurrencyCountChanged.Raise(isCheat);
}

// ---- Badges ---------------------------------------------------------------------------------------------------------

void CurrencyManager::OnStoreClosed()
{
    PlayerProfile::SetLong(SeenKey(CurrencyTypes::PREMIUM), Coins());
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
