/*
 * Puts a product's title, contents and price before the player and hands the decision back through
 * the answer that came with the context. OnPush stores that answer and fills in the texts; the
 * continue button gives true and closes, while the terms button opens a link and leaves the popup
 * open. A push without context closes it again at once.
 */
#include "game/screens/store/PurchaseConfirmationPopup.h"

#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/match/RIROSimulation.h"
#include "game/screens/store/offers/OfferContent.h"
#include "game/utils/Links.h"
#include "packages/core/links/Links.h"
#include "packages/core/text/StringUtils.h"
#include "packages/localisation/LocalisationManager.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<PurchaseConfirmationPopup> s_type;

// The categories are compared exactly, case included, and an unknown one falls back to the store's
// own title. A seasonal product's identifier becomes part of the key in lower case: "Summer" gives
// offer.bundle.summer.title.
std::string TitleKey(const RIROStoreProduct& product)
{
    if (product.m_category == "CoinPack")
        return "store.coin_pack";
    if (product.m_category == "FirstTimeOffer")
        return "fto.title";
    if (product.m_category == "RemoveAds")
        return "store.nobannerads";
    if (product.m_category == "Seasonal")
        return "offer.bundle." + Core::StringUtils::ToLower(product.m_identifier) + ".title";
    return "menu.store";
}

} // namespace

Engine::Task<> PurchaseConfirmationPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    const auto* question = context.UserDataOrNull<PurchaseConfirmationContext>();
    if (!question)
        co_return ClosePopup();
    m_answer = question->m_answer;
    ShowProduct(question->m_product);
}

void PurchaseConfirmationPopup::ShowProduct(const RIROStoreProduct& product) const
{
    const Localisation::LocalisationManager& texts = *Localisation::LocalisationManager::Instance();
    const RewardDefinition* reward = Game().m_balancing.Get<RewardBalancingData>().GetReward(product.m_rewardID);
    m_productTitle->SetKey(TitleKey(product));
    // An unknown reward ID gives null, and the general text stands in for the summary.
    m_productDescription->SetText(reward ? OfferSummary(*reward).Text() : texts.Translate("store.free_chest_info"));
    m_productPrice->SetText(product.GetPrice());
}

void PurchaseConfirmationPopup::OnContinueButtonPressed()
{
    // Empty if the popup was pushed without its context.
    if (m_answer)
        m_answer->Give(true);
    ClosePopup();
}

void PurchaseConfirmationPopup::OnTermsButtonPressed()
{
    Utils::OpenURL(Core::Links::TermsOfSale(), Game().m_simulation.GetMatch().LocalPlayerId());
}

void PurchaseConfirmationPopup::Describe(Engine::TypeBuilder<PurchaseConfirmationPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &PurchaseConfirmationPopup::m_productTitle, &PurchaseConfirmationPopup::m_productDescription,
        &PurchaseConfirmationPopup::m_productPrice>();
    type.Method<&PurchaseConfirmationPopup::OnContinueButtonPressed>("_OnContinueButtonPressed");
    type.Method<&PurchaseConfirmationPopup::OnTermsButtonPressed>("_OnTermsButtonPressed");
}

} // namespace Game
