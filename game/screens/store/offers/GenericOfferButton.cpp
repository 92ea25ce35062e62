/*
 * Offers a way to the first offer of one type, with its remaining time, and stays hidden when
 * there is none. OnStart listens for changes; each one picks the offer again, fills the parts and
 * registers a timer that repeats ShowTime. A press opens the offer's scene with the offer as
 * context.
 */
#include "game/screens/store/offers/GenericOfferButton.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/TimeLeft.h"
#include "game/offers/OfferManager.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<GenericOfferButton> s_type;
} // namespace

void GenericOfferButton::OnStart()
{
    OfferManager* offers = RIROPopup::Of(*this).Game().m_offers;
    m_container->SetActive(false);
    // OnOfferUpdated uses the manager without a check of its own, so it must not be reached
    // without one.
    if (!offers)
        return;
    Listen(offers->OnOffersUpdated(), [this] { OnOfferUpdated(); });
    OnOfferUpdated();
}

void GenericOfferButton::OnOfferUpdated()
{
    const std::vector<OfferInstance> offers = RIROPopup::Of(*this).Game().m_offers->GetAllOffersOfType(m_offerType);
    m_container->SetActive(!offers.empty());
    UI::TimerManager& timers = *UI::TimerManager::Instance();
    // Taken off before the early return, or the former offer's timer could show the container
    // again.
    timers.UnregisterTimer(*this);
    if (offers.empty())
        return;
    m_offer = offers.front();
    m_seasonalOfferComposite->Show(m_offer);
    if (m_productUI)
        m_productUI->Initialise(m_offer.StoreProductID());
    // ShowTime comes first: an offer that has run out doesn't use up the impression, which is
    // reported once for this button, not once per offer.
    if (ShowTime() && !std::exchange(m_impressionShown, true))
        Report(RIROAnalytics::CountType::Impression);
    timers.RegisterTimer(*this, [this] { return ShowTime(); });
}

// With 30 hours left the container is visible without the banner, with 23 hours the banner joins
// it, and at 0 the container goes and the answer is false.
bool GenericOfferButton::ShowTime()
{
    const std::chrono::milliseconds time = Utils::TimeUntil(m_offer.ExpiryTime());
    m_container->SetActive(time.count() > 0);
    m_timerText->SetText(TimeLeft(time));
    m_lastChanceBanner->SetActive(time < std::chrono::days(1));
    return time.count() > 0;
}

void GenericOfferButton::OnButtonPress()
{
    Report(RIROAnalytics::CountType::Click);
    RIROPopup::Of(*this).Flow().TriggerWithContext(m_offerPopupScene, m_offer);
}

void GenericOfferButton::Report(RIROAnalytics::CountType count) const
{
    const RIROPopup& screen = RIROPopup::Of(*this);
    screen.Game().m_live.m_analytics.Offer(
        m_offer.StoreProductID(), Engine::EnumToText(m_offer.Type()), count, screen.Name());
}

void GenericOfferButton::Describe(Engine::TypeBuilder<GenericOfferButton>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &GenericOfferButton::m_offerType, &GenericOfferButton::m_offerPopupScene, &GenericOfferButton::m_container,
        &GenericOfferButton::m_timerText, &GenericOfferButton::m_lastChanceBanner,
        &GenericOfferButton::m_seasonalOfferComposite, &GenericOfferButton::m_productUI>();
    type.Method<&GenericOfferButton::OnButtonPress>("_OnButtonPress");
}

} // namespace Game
