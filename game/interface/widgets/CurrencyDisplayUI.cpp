/*
 * Shows an amount of currency that runs towards its real value over time. A change sets
 * m_targetValue, and BeginFill works out the speed and restarts the wait; OnUpdate then moves
 * m_currentValue closer frame by frame. When the amount rises, the count can hold back until the
 * first coin of the CoinGainFlow has arrived.
 */
#include "game/interface/widgets/CurrencyDisplayUI.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/economy/Economy.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/GainFlows.h"

namespace Game
{

using Engine::Clock;

namespace
{
const Engine::RegisteredType<CurrencyDisplayUI> s_type;
} // namespace

void CurrencyDisplayUI::OnEnable()
{
    const RIROPopup& screen = RIROPopup::Of(*this);
    CurrencyManager& currency = screen.Game().m_economy.m_currency;
    m_currency = &currency;
    m_flow = screen.Find<CoinGainFlow>();
    // Subscribed only after m_currency is set, since the handler reads the amount through it.
    m_countChanged = {currency.OnCurrencyCountChanged(), [this](bool isCheat) { RefreshTargetValue(isCheat); }};
    m_targetValue = currency.GetCurrencyValue(m_currencyType);
    if (m_updateOnEnable)
        SetCurrentValue(m_targetValue);
    else
        BeginFill();
}

void CurrencyDisplayUI::RefreshTargetValue(bool isCheat)
{
    m_targetValue = m_currency->GetCurrencyValue(m_currencyType);
    // Cheats show at once, without a delay or a count.
    if (isCheat)
        SetCurrentValue(m_targetValue);
    else
        BeginFill();
}

void CurrencyDisplayUI::SetCurrentValue(std::int64_t value)
{
    // Kept as a double, so that steps of less than one add up over the frames.
    m_currentValue = double(value);
    ShowValue();
    BeginFill();
}

void CurrencyDisplayUI::BeginFill()
{
    const double difference = std::abs(double(m_targetValue) - m_currentValue);
    // A difference of 500 with a fill time of 0.5 gives 1000 a second. The minimum keeps small
    // differences from crawling.
    m_fillSpeed = std::max(double(m_minFillSpeed), difference / m_fillTime);
    // Only a gain waits for the flow; when the amount falls, just the delay counts.
    m_waitForFlow = m_flow && m_currentValue < double(m_targetValue);
    m_changeTime = Clock::Current().Time();
}

void CurrencyDisplayUI::OnUpdate()
{
    const double rest = double(m_targetValue) - m_currentValue;
    const double waited = Clock::Current().Time() - m_changeTime;
    // The delay applies in any case. After it, a gain waits for a particle, but no longer than
    // m_maxWaitTime, so the count can't hang if none arrives.
    if (rest == 0 || waited < m_delay ||
        (m_waitForFlow && waited < m_maxWaitTime && !m_flow->HasParticleReachedTarget()))
        return;
    const double step = m_fillSpeed * Clock::Current().DeltaTime();
    // Limits the step in both directions, so the value doesn't overshoot: with a step of 20, a
    // rest of 5 moves it by 5 and a rest of -300 by -20.
    m_currentValue += std::clamp(rest, -step, step);
    ShowValue();
}

void CurrencyDisplayUI::ShowValue()
{
    // Fractions are cut off while it runs: 99.7 reads "99".
    if (m_text)
        m_text->SetText(std::to_string(std::int64_t(m_currentValue)));
}

void CurrencyDisplayUI::Describe(Engine::TypeBuilder<CurrencyDisplayUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CurrencyDisplayUI::m_text, &CurrencyDisplayUI::m_currencyType, &CurrencyDisplayUI::m_updateOnEnable,
        &CurrencyDisplayUI::m_delay, &CurrencyDisplayUI::m_maxWaitTime, &CurrencyDisplayUI::m_fillTime,
        &CurrencyDisplayUI::m_minFillSpeed>();
}

} // namespace Game
