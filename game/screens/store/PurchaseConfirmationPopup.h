#pragma once

#include "game/interface/RIROPopup.h"
#include "game/store/PurchasePopups.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Says what a product brings and costs, where the law wants that before it is bought. Only the button goes on with the
// purchase; whatever else closes the popup doesn't.
class PurchaseConfirmationPopup : public RIROPopup
{
public:
    // With a PurchaseConfirmationContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // For buttons.
    void OnContinueButtonPressed();
    void OnTermsButtonPressed();

    static void Describe(Engine::TypeBuilder<PurchaseConfirmationPopup>& type);

private:
    void ShowProduct(const RIROStoreProduct& product) const;

    Engine::Ref<UI::LocaliseSmartText> m_productTitle;
    Engine::Ref<UI::SmartText> m_productDescription;
    Engine::Ref<UI::SmartText> m_productPrice;

    std::optional<PopupAnswer> m_answer;
};

} // namespace Game
