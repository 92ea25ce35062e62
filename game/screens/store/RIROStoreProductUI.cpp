/*
 * Draws a store product from the state that the store reports, and starts its purchase on a press.
 * The card keeps nothing of the product but its ID: each Refresh fetches it anew and sets the
 * button, the states, the prices and the contents from it. That happens when the card is enabled,
 * when it is given another ID and when the store's products change while it is enabled.
 */
#include "game/screens/store/RIROStoreProductUI.h"

#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/interface/RIROPopup.h"
#include "game/liveservices/RIROIAPManager.h"

namespace Game
{

using TransactionState = RIROStoreProduct::TransactionState;

namespace
{

const Engine::RegisteredType<RIROStoreProductUI> s_type;

void Show(const Engine::Ref<Engine::GameObject>& object, bool isShown)
{
    if (object)
        object->SetActive(isShown);
}

} // namespace

void RIROStoreProductUI::Initialise(std::string productID)
{
    m_productId = std::move(productID);
    Refresh();
}

void RIROStoreProductUI::OnEnable()
{
    // OnDisable drops this subscription, whose callback holds a bare this. Changes in between go
    // unheard, hence the Refresh below.
    m_productsChanged = {RIROPopup::Of(*this).Game().m_live.m_store.OnProductsChanged(), [this] { Refresh(); }};
    Refresh();
}

void RIROStoreProductUI::Refresh()
{
    // An ID the store doesn't know gives a default product, so the rest needs no case for it.
    const RIROStoreProduct product =
        RIROPopup::Of(*this).Game().m_live.m_store.GetProduct(m_productId).value_or(RIROStoreProduct());
    const bool isPending = product.m_state == TransactionState::PendingPayment;
    const bool isPaid = product.m_state == TransactionState::ReadyToCollect;

    m_button->GetGameObject().SetActive(!product.m_isPurchased);
    // A paid product can be collected even without a price; one whose payment is pending can't be
    // pressed, whatever its price.
    m_button->SetInteractable(isPaid || (product.IsPriceAvailable() && !isPending));
    m_button->SetContent(UI::SuperButtonText(
        isPaid ? Localisation::LocalisationManager::Instance()->Translate("level_up.collect") : product.GetPrice()));
    Show(m_purchasedState, product.m_isPurchased);
    Show(m_pendingState, isPending);

    if (m_regularPrice)
    {
        // Any difference between the two prices counts, but just for a product with no transaction
        // under way.
        const bool isCheaper = product.m_state == TransactionState::None && product.m_regularPrice != product.m_price;
        m_regularPrice->GetGameObject().SetActive(isCheaper && !product.m_isPurchased);
        m_regularPrice->SetText(product.m_regularPrice);
    }
    ShowContents(product);
}

void RIROStoreProductUI::ShowContents(const RIROStoreProduct& product) const
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const RewardDefinition* reward = game.m_balancing.Get<RewardBalancingData>().GetReward(product.m_rewardID);
    if (m_coins) // Nobody knows how many before the catalogue comes.
        m_coins->GetGameObject().SetActive(reward != nullptr);
    if (m_coins && reward)
        m_coins->UpdateParameters({OfferSummary(*reward).m_coins});
    if (m_contents && reward)
        m_contents->Show(*reward);
}

void RIROStoreProductUI::OnButtonPressed()
{
    // Collecting a paid product goes through the same call as buying it.
    RIROPopup::Of(*this).Game().m_live.m_store.PurchaseProduct(m_productId).Forget();
}

void RIROStoreProductUI::Describe(Engine::TypeBuilder<RIROStoreProductUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &RIROStoreProductUI::m_productId, &RIROStoreProductUI::m_button, &RIROStoreProductUI::m_pendingState,
        &RIROStoreProductUI::m_purchasedState, &RIROStoreProductUI::m_regularPrice, &RIROStoreProductUI::m_coins,
        &RIROStoreProductUI::m_contents>();
    type.Method<&RIROStoreProductUI::OnButtonPressed>("_OnButtonPressed");
}

} // namespace Game
