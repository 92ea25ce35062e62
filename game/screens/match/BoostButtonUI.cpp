#include "game/screens/match/BoostButtonUI.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "game/match/RIROSimulation.h"
#include "game/player/BoostManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<BoostUIButtonGroup> s_group;
const Engine::RegisteredType<BoostButtonUI> s_button;
} // namespace

void BoostButtonUI::SimulationUpdated()
{
    constexpr float Pale = 0.35F;
    m_icon->SetAlpha(m_toggle->IsOn() || (CanBeArmed() && Game().m_boosts.GetBoostCount(m_boostType) > 0) ? 1 : Pale);
}

bool BoostButtonUI::CanBeArmed() const
{
    const Ball* ball = Game().m_simulation.LocalBall();
    return ball && ball->IsBallAtRest() && !ball->HasPendingHit();
}

void BoostButtonUI::OnEnable()
{
    m_boostChanged = {Game().m_boosts.OnBoostChanged(), [this](BoostType armed) { ShowArmed(armed); }};
    const Ball* ball = Game().m_simulation.LocalBall();
    ShowArmed(ball ? ball->m_currentBoost : BoostType::None);
}

// The ball takes a boost with the match's next frame, so what it has is no answer yet.
void BoostButtonUI::ShowArmed(BoostType armed)
{
    m_toggle->SetContent(UI::SuperButtonText(std::to_string(Game().m_boosts.GetBoostCount(m_boostType))));
    m_toggle->SetButtonType(armed == m_boostType ? UI::SuperButtonType::CTA : UI::SuperButtonType::Default);
    SetToggle(armed == m_boostType);
}

void BoostButtonUI::SetToggle(bool isOn)
{
    m_toggle->SetIsOnWithoutNotify(isOn);
    m_toggle->OnToggleValueChanged(isOn);
}

void BoostButtonUI::OnToggleStateChanged(bool isOn)
{
    if (!CanBeArmed())
    {
        const Ball* ball = Game().m_simulation.LocalBall();
        return SetToggle(ball && ball->m_currentBoost == m_boostType);
    }
    if (!isOn && m_toggle->Group()->AnyTogglesOn()) // Another one takes its place.
        return;
    const bool isArmed = isOn && Game().m_boosts.SetBoost(Game().m_simulation, m_boostType);
    if (!isArmed)
        Game().m_boosts.SetBoost(Game().m_simulation, BoostType::None);
    (isArmed ? m_armedSound : m_disarmedSound).PlayOneShot();
}

void BoostButtonUI::Describe(Engine::TypeBuilder<BoostButtonUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &BoostButtonUI::m_toggle, &BoostButtonUI::m_boostType, &BoostButtonUI::m_icon, &BoostButtonUI::m_armedSound,
        &BoostButtonUI::m_disarmedSound>();
    type.Method<&BoostButtonUI::OnToggleStateChanged>("_OnToggleStateChanged");
}

} // namespace Game
