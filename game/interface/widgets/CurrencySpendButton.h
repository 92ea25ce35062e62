#pragma once

#include "engine/ui/controls/ControlEvent.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/utils/Enumerations.h"

namespace Game
{

// Shows on a button what it costs, and takes that when it is pressed.
class CurrencySpendButton : public Engine::Component
{
public:
    Engine::ControlEvent<bool> m_onPurchaseCallback; // With whether the player could pay.

    void SetCostData(CurrencyTypes type, std::int64_t cost);
    void RefreshUI();

    // For the button.
    void OnSpendCurrencyPressed();

    void OnEnable() override { RefreshUI(); }
    static void Describe(Engine::TypeBuilder<CurrencySpendButton>& type);

private:
    Engine::Ref<RIROSuperButton> m_button;
    CurrencyTypes m_currencyType = CurrencyTypes::PREMIUM;
    std::int64_t m_cost = 0;
};

} // namespace Game
