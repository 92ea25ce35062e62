#pragma once

#include "engine/events/Event.h"
#include "game/screens/store/offers/OfferContent.h"
#include "packages/ui/button/SuperButton.h"

namespace Game
{

struct RIROStoreProduct;

// Sells one product of the phone's shop: says what it brings and costs, and whether the player has it or is still to
// get it. Parts that a scene doesn't set are passed over.
class RIROStoreProductUI : public Engine::Component
{
public:
    // In place of the scene's own.
    void Initialise(std::string productID);

    // For its button.
    void OnButtonPressed();

    void OnEnable() override;
    void OnDisable() override { m_productsChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<RIROStoreProductUI>& type);

private:
    void Refresh();
    void ShowContents(const RIROStoreProduct& product) const;

    std::string m_productId;
    Engine::Ref<UI::SuperButton> m_button;
    Engine::Ref<Engine::GameObject> m_pendingState;   // The payment isn't through.
    Engine::Ref<Engine::GameObject> m_purchasedState; // In place of the button.
    Engine::Ref<UI::SmartText> m_regularPrice;        // While it is cheaper.
    Engine::Ref<UI::LocaliseSmartText> m_coins;       // How many it brings,
    Engine::Ref<OfferContentGroup> m_contents;        // and all else.

    Engine::Subscription<> m_productsChanged;
};

} // namespace Game
