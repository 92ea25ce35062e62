#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/CurrencyDisplayUI.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The coins of a pack fly into the player's counter, and the popup closes soon after. They are in the profile already.
class StoreCoinPackConfirmationPopup : public RIROPopup
{
public:
    // With a CoinPackContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    void OnUpdate() override;

    static void Describe(Engine::TypeBuilder<StoreCoinPackConfirmationPopup>& type);

private:
    struct Picture
    {
        std::string m_rewardID;
        Engine::Ref<Engine::Sprite> m_sprite;

        void Visit(Engine::Archive& archive);
    };

    Engine::Ref<Engine::UIImage> m_icon;
    std::vector<Picture> m_pictures;
    Engine::Ref<UI::LocaliseSmartText> m_quantityText;
    Engine::Ref<CurrencyDisplayUI> m_coinDisplay;
    float m_closeDelay = 2.5F; // Seconds, once all coins have arrived.

    int m_amount = 0;
    double m_landedTime = 0; // Of the last coin.
};

} // namespace Game
