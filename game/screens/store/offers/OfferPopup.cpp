#include "game/screens/store/offers/OfferPopup.h"

#include "engine/objects/Values.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/interface/widgets/TimeLeft.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<OfferPopup> s_type;
} // namespace

Engine::Task<> OfferPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    const auto* offer = context.UserDataOrNull<OfferInstance>();
    if (!offer)
        co_return ClosePopup();
    m_offerInstance = *offer;
    m_anxString = context.TargetActiveState()->Name();
    m_productUI->Initialise(offer->StoreProductID());
    m_seasonalOfferComposite->Show(*offer);
    if (ShowTime())
        UI::TimerManager::Instance()->RegisterTimer(*this, [this] { return ShowTime(); });
    Report(RIROAnalytics::CountType::Impression);
}

Engine::Task<> OfferPopup::OnEnter(Flow::FlowContext& context)
{
    const auto product = Game().m_live.m_store.GetProduct(m_offerInstance.StoreProductID());
    if (product && product->m_isPurchased)
        GiveWay();
    return RIROPopup::OnEnter(context);
}

bool OfferPopup::ShowTime()
{
    const std::chrono::milliseconds time = Utils::TimeUntil(m_offerInstance.ExpiryTime());
    const bool isOver = time.count() <= 0; // Whoever looks at it may still take it.
    m_timerText->UpdateParameters({TimeLeft(time)});
    m_timerText->GetGameObject().SetActive(!isOver);
    m_lastChanceBanner->SetActive(!isOver && time < std::chrono::days(1));
    return !isOver;
}

void OfferPopup::Report(RIROAnalytics::CountType count) const
{
    Game().m_live.m_analytics.Offer(
        m_offerInstance.StoreProductID(), Engine::EnumToText(m_offerInstance.Type()), count, m_anxString);
}

void OfferPopup::Describe(Engine::TypeBuilder<OfferPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &OfferPopup::m_productUI, &OfferPopup::m_seasonalOfferComposite, &OfferPopup::m_timerText,
        &OfferPopup::m_lastChanceBanner>();
    type.Method<&OfferPopup::OnButtonPressed>("_OnButtonPressed");
}

} // namespace Game
