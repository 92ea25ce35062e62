#pragma once

#include "engine/events/Event.h"
#include "game/utils/Enumerations.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

class CoinGainFlow;
class CurrencyManager;

// Counts what the player has. A gain first waits for its coins to arrive, when they fly on the same screen.
class CurrencyDisplayUI : public Engine::Component
{
public:
    bool m_updateOnEnable = true; // Otherwise it goes on from the amount that it showed.

    // At once. From there it counts to what the player has.
    void SetCurrentValue(std::int64_t value);

    void OnEnable() override;
    void OnDisable() override { m_countChanged.Reset(); }
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<CurrencyDisplayUI>& type);

private:
    void RefreshTargetValue(bool isCheat);
    void BeginFill();
    void ShowValue();

    Engine::Ref<UI::SmartText> m_text;
    CurrencyTypes m_currencyType = CurrencyTypes::PREMIUM;
    float m_delay = 0;
    float m_maxWaitTime = 0; // For the first coin.
    float m_fillTime = 3;    // Or less, for a small change.
    float m_minFillSpeed = 10;

    const CurrencyManager* m_currency = nullptr;
    const CoinGainFlow* m_flow = nullptr; // The screen's, if it has one.
    std::int64_t m_targetValue = 0;
    double m_currentValue = 0;
    double m_fillSpeed = 0; // Per second.
    bool m_waitForFlow = false;
    double m_changeTime = 0;
    Engine::Subscription<bool> m_countChanged;
};

} // namespace Game
