#pragma once

#include "game/interface/RIROPopup.h"
#include "game/store/PurchasePopups.h"

namespace Game
{

// Tells how a purchase has ended. Whoever has opened it goes on once it is gone.
class PurchaseMessagePopup : public RIROPopup
{
public:
    using PurchaseState = PurchaseMessageContext::PurchaseState;

    // With a PurchaseMessageContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<PurchaseMessagePopup>& type);

private:
    void Show(PurchaseState state) const;

    Engine::Ref<Engine::GameObject> m_successfulPurchase;
    Engine::Ref<Engine::GameObject> m_failedGenericPurchase;
    Engine::Ref<Engine::GameObject> m_failedCoinPurchase;
    Engine::Ref<Engine::GameObject> m_restorePurchaseSuccess;
    Engine::Ref<Engine::GameObject> m_preRegisterGift;
    Engine::Ref<Engine::GameObject> m_paymentPending;

    std::optional<PopupAnswer> m_answer;
};

} // namespace Game
