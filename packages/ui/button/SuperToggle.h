#pragma once

#include "packages/ui/button/SuperButton.h"

namespace UI
{

class SuperToggleGroup;

// A button that is on or off. Its visuals see that as the state ToggleOn.
class SuperToggle : public SuperButton
{
public:
    Engine::ControlEvent<bool> m_onValueChanged;

    bool IsOn() const { return m_isOn; }
    void SetIsOn(bool value) { Set(value, true); }
    void SetIsOnWithoutNotify(bool value) { Set(value, false); }

    SuperToggleGroup* Group() const { return m_group.Get(); }
    void SetGroup(SuperToggleGroup* group);

    void OnPointerClick(Engine::PointerEventData& eventData) override;
    void OnSubmit(Engine::EventData& eventData) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<SuperToggle>& type);

protected:
    int AdditionalState() const override { return m_isOn ? SuperButtonVisualHandler::ToggleOn : 0; }

private:
    friend class SuperToggleGroup;

    void Set(bool value, bool sendCallback);
    void Flip();
    void Join();

    bool m_isOn = false;
    Engine::Ref<SuperToggleGroup> m_group;
};

// Toggles of which only one is on.
class SuperToggleGroup : public Engine::Component
{
public:
    bool m_allowSwitchOff = false; // Whether none may be on.

    // Those that are active, in the order of their coming.
    const std::vector<SuperToggle*>& RegisteredToggles() const { return m_toggles; }
    bool AnyTogglesOn() const;
    // Also when one has to be on otherwise.
    void SetAllTogglesOff(bool sendCallback);
    // Switches the first one on when one has to be and none is: for toggles that come after the start.
    void EnsureValidState();

    void OnStart() override { EnsureValidState(); }
    static void Describe(Engine::TypeBuilder<SuperToggleGroup>& type);

private:
    friend class SuperToggle;

    void RegisterToggle(SuperToggle& toggle);
    void UnregisterToggle(SuperToggle& toggle) { std::erase(m_toggles, &toggle); }
    void NotifyToggleOn(const SuperToggle& toggle, bool sendCallback);

    std::vector<SuperToggle*> m_toggles;
};

} // namespace UI
