#pragma once

#include "game/interface/RIROPopup.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/offers/OfferInstance.h"
#include "game/screens/store/RIROStoreProductUI.h"
#include "game/screens/store/offers/SeasonViews.h"

namespace Game
{

// What is offered for a while, what it brings, and how long there is still time. The triggers "FTOPopup" and
// "SeasonalOfferPopup" bring the OfferInstance.
class OfferPopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For the button, besides the product's own.
    void OnButtonPressed() { Report(RIROAnalytics::CountType::Conversion); }

    static void Describe(Engine::TypeBuilder<OfferPopup>& type);

private:
    bool ShowTime(); // False once the offer is over.
    void Report(RIROAnalytics::CountType count) const;

    Engine::Ref<RIROStoreProductUI> m_productUI;
    Engine::Ref<SeasonalOfferComposite> m_seasonalOfferComposite;
    Engine::Ref<UI::LocaliseSmartText> m_timerText;
    Engine::Ref<Engine::GameObject> m_lastChanceBanner; // On the last day.

    OfferInstance m_offerInstance;
    std::string m_anxString; // This screen's name.
};

} // namespace Game
