#pragma once

#include "game/interface/widgets/ButtonAnimation.h"
#include "packages/audio/AudioEventGuid.h"
#include "packages/ui/button/SuperToggle.h"

namespace Game
{

// What the game's buttons and toggles have in common: under a finger they give way and sound.
template<std::derived_from<UI::SuperButton> T>
class RespondingControl : public T
{
public:
    void OnPointerDown(Engine::PointerEventData& eventData) override;
    void OnPointerUp(Engine::PointerEventData& eventData) override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<RespondingControl>& type);

protected:
    Engine::Ref<ButtonAnimation> m_buttonAnimation; // One that has none stays as it is.

private:
    void SetState(ButtonAnimation::States state);

    Sounds::AudioEventGuid m_pressedSound;
    Sounds::AudioEventGuid m_releaseSound;
};

// The game's button. Scenes copy it from Resources/Interface/Button and say what it shows and does:
//
//     {
//         "template": "Resources/Interface/Button", "name": "SettingsButton",
//         "components": [{
//             "id": "settings", "type": "Game::RIROSuperButton",
//             "m_contents": [{"type": "Game::SuperButtonLocalisedTextContent", "Key": "menu.settings"}],
//             "m_onClick": [{"target": "#settings", "method": "FlowManagerTriggerWithContext", "text": "Settings-menu"}]
//         }]
//     }
class RIROSuperButton : public RespondingControl<UI::SuperButton>
{
public:
    // For control events, on any part of a screen.
    void FlowManagerTrigger(const std::string& trigger);
    // The trigger and a text for the screen that it opens, with a dash between them.
    void FlowManagerTriggerWithContext(const std::string& triggerWithContext);

    static void Describe(Engine::TypeBuilder<RIROSuperButton>& type);
};

// The game's switch or tab. Its own animation shows whether it is on.
class RIROSuperToggle : public RespondingControl<UI::SuperToggle>
{
public:
    // For its click. Where it is on already, the player is there.
    void FlowManagerTrigger(const std::string& trigger);
    void FlowManagerReliableTrigger(const std::string& trigger);

    // Also after a change without notice.
    void OnToggleValueChanged(bool isOn);

    void OnWake() override;
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<RIROSuperToggle>& type);
};

} // namespace Game
