#pragma once

#include "engine/events/Event.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/offers/OfferInstance.h"
#include "game/screens/store/RIROStoreProductUI.h"
#include "game/screens/store/offers/SeasonViews.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

class OfferManager;

// Tells in a menu of an offer of its kind, as long as there is one. It shows and hides the offer's object, which lies
// below it.
class GenericOfferButton : public Engine::Component
{
public:
    // For buttons.
    void OnButtonPress();

    void OnStart() override;
    static void Describe(Engine::TypeBuilder<GenericOfferButton>& type);

private:
    void OnOfferUpdated();
    bool ShowTime(); // False once the offer is over.
    void Report(RIROAnalytics::CountType count) const;

    OfferInstance::OfferType m_offerType = OfferInstance::OfferType::None;
    std::string m_offerPopupScene; // The trigger that leads there.
    Engine::Ref<Engine::GameObject> m_container;
    Engine::Ref<UI::SmartText> m_timerText;
    Engine::Ref<Engine::GameObject> m_lastChanceBanner; // On the last day.
    Engine::Ref<SeasonalOfferComposite> m_seasonalOfferComposite;
    Engine::Ref<RIROStoreProductUI> m_productUI; // Where it can be bought at once.

    OfferInstance m_offer;
    bool m_impressionShown = false;
};

} // namespace Game
