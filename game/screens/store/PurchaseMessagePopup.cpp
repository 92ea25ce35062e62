/*
 * Shows the one of six prepared objects that matches the purchase state in the context. OnPush
 * keeps the context's answer and then switches the objects; without a context the popup closes
 * again at once.
 */
#include "game/screens/store/PurchaseMessagePopup.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<PurchaseMessagePopup> s_type;
} // namespace

Engine::Task<> PurchaseMessagePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    const auto* message = context.UserDataOrNull<PurchaseMessageContext>();
    if (!message)
        co_return ClosePopup();
    // Kept with the popup; this class never calls Give on it.
    m_answer = message->m_answer;
    Show(message->m_state);
}

// Sets all six on every call, so whatever was active before is switched off too. A new state needs
// its own object, a line here and an entry in Describe, or the popup shows none of them.
void PurchaseMessagePopup::Show(PurchaseState state) const
{
    m_successfulPurchase->SetActive(state == PurchaseState::GeneralSuccess);
    m_failedGenericPurchase->SetActive(state == PurchaseState::GeneralFailure);
    m_failedCoinPurchase->SetActive(state == PurchaseState::CoinFailure);
    m_restorePurchaseSuccess->SetActive(state == PurchaseState::RestoreSuccess);
    m_preRegisterGift->SetActive(state == PurchaseState::PreRegisterGift);
    m_paymentPending->SetActive(state == PurchaseState::PaymentPending);
}

void PurchaseMessagePopup::Describe(Engine::TypeBuilder<PurchaseMessagePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &PurchaseMessagePopup::m_successfulPurchase, &PurchaseMessagePopup::m_failedGenericPurchase,
        &PurchaseMessagePopup::m_failedCoinPurchase, &PurchaseMessagePopup::m_restorePurchaseSuccess,
        &PurchaseMessagePopup::m_preRegisterGift, &PurchaseMessagePopup::m_paymentPending>();
}

} // namespace Game
