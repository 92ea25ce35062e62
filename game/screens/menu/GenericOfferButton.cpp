#include "game/screens/menu/GenericOfferButton.h"

#include "engine/objects/Values.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/TimeLeft.h"
#include "game/offers/OfferManager.h"
#include "game/remoteconfig/SeasonConfig.h"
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
    if (!offers)
        return;
    m_offersUpdated = {offers->OnOffersUpdated(), [this] { OnOfferUpdated(); }};
    OnOfferUpdated();
}

void GenericOfferButton::OnOfferUpdated()
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const std::vector<OfferInstance> offers = game.m_offers->GetAllOffersOfType(m_offerType);
    m_container->SetActive(!offers.empty());
    UI::TimerManager& timers = *UI::TimerManager::Instance();
    timers.UnregisterTimer(*this);
    if (offers.empty())
        return;
    m_offer = offers.front();
    using Season = SeasonConfig::Season;
    const Season season = Engine::EnumFromText<Season>(m_offer.StoreProductID()).value_or(Season::None);
    m_chestImage->SetSprite(game.m_icons.GetSpriteFromOfferID(int(season)));
    ShowTime();
    timers.RegisterTimer(*this, [this] { return ShowTime(); });
}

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
    RIROPopup::Of(*this).Flow().TriggerWithContext(m_offerPopupScene, m_offer);
}

void GenericOfferButton::Describe(Engine::TypeBuilder<GenericOfferButton>& type)
{
    type.Base<Engine::Component>();
    type.Field<&GenericOfferButton::m_offerType>("m_offerType");
    type.Field<&GenericOfferButton::m_offerPopupScene>("m_offerPopupScene");
    type.Field<&GenericOfferButton::m_container>("m_container");
    type.Field<&GenericOfferButton::m_timerText>("m_timerText");
    type.Field<&GenericOfferButton::m_lastChanceBanner>("m_lastChanceBanner");
    type.Field<&GenericOfferButton::m_chestImage>("m_chestImage");
    type.Method<&GenericOfferButton::OnButtonPress>("_OnButtonPress");
}

} // namespace Game
