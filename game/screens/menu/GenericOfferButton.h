#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/offers/OfferInstance.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

class OfferManager;

// Tells in the menu of an offer of its kind, as long as there is one. It shows and hides the offer's object, which lies
// below it.
class GenericOfferButton : public Engine::Component
{
public:
    // For buttons.
    void OnButtonPress();

    void OnStart() override;
    void OnDestroy() override { m_offersUpdated.Reset(); }
    static void Describe(Engine::TypeBuilder<GenericOfferButton>& type);

private:
    void OnOfferUpdated();
    bool ShowTime(); // False once the offer is over.

    OfferInstance::OfferType m_offerType = OfferInstance::OfferType::None;
    std::string m_offerPopupScene; // The trigger that leads there.
    Engine::Ref<Engine::GameObject> m_container;
    Engine::Ref<UI::SmartText> m_timerText;
    Engine::Ref<Engine::GameObject> m_lastChanceBanner; // On the last day.
    Engine::Ref<Engine::UIImage> m_chestImage;

    OfferInstance m_offer;
    Engine::Subscription<> m_offersUpdated;
};

} // namespace Game
