#include "game/interface/widgets/CurrencySpendButton.h"

#include "engine/objects/Values.h"
#include "game/economy/Economy.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/ButtonContents.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CurrencySpendButton> s_type;
} // namespace

void CurrencySpendButton::SetCostData(CurrencyTypes type, std::int64_t cost)
{
    m_currencyType = type;
    m_cost = cost;
    RefreshUI();
}

void CurrencySpendButton::RefreshUI()
{
    m_button->SetContent(SuperButtonTextCoinContent(m_cost));
}

void CurrencySpendButton::OnSpendCurrencyPressed()
{
    CurrencyManager& currency = RIROPopup::Of(*this).Game().m_economy.m_currency;
    m_onPurchaseCallback.Raise(currency.TrySpendValue(m_cost, m_currencyType));
}

void CurrencySpendButton::Describe(Engine::TypeBuilder<CurrencySpendButton>& type)
{
    type.Base<Engine::Component>();
    type.Field<&CurrencySpendButton::m_onPurchaseCallback>("OnPurchaseCallback");
    type.Fields<&CurrencySpendButton::m_button, &CurrencySpendButton::m_currencyType, &CurrencySpendButton::m_cost>();
    type.Method<&CurrencySpendButton::OnSpendCurrencyPressed>("_OnSpendCurrencyPressed");
}

} // namespace Game
