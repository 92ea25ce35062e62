#pragma once

#include "game/interface/widgets/RIROSuperButton.h"
#include "game/screens/match/ToyUIPart.h"
#include "game/utils/Enumerations.h"

namespace Game
{

// The boosts of which one is armed at most.
class BoostUIButtonGroup : public UI::SuperToggleGroup
{
public:
    static void Describe(Engine::TypeBuilder<BoostUIButtonGroup>& type) { type.Base<UI::SuperToggleGroup>(); }
};

// Arms a boost for the player's next shot, and shows how many of them there are.
class BoostButtonUI : public ToyUIPart
{
public:
    // For the toggle.
    void OnToggleStateChanged(bool isOn);

    void SimulationUpdated() override;
    void OnEnable() override;
    void OnDisable() override { m_boostChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<BoostButtonUI>& type);

private:
    void ShowArmed(BoostType armed);
    void SetToggle(bool isOn);
    bool CanBeArmed() const;

    Engine::Ref<RIROSuperToggle> m_toggle;
    BoostType m_boostType = BoostType::None;
    Engine::Ref<Engine::CanvasGroup> m_icon; // Pale while it can't be armed.
    Sounds::AudioEventGuid m_armedSound;
    Sounds::AudioEventGuid m_disarmedSound;

    Engine::Subscription<BoostType> m_boostChanged;
};

} // namespace Game
