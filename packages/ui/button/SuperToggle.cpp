#include "packages/ui/button/SuperToggle.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<SuperToggle> s_toggle;
const Engine::RegisteredType<SuperToggleGroup> s_group;
} // namespace

void SuperToggle::Describe(Engine::TypeBuilder<SuperToggle>& type)
{
    type.Base<SuperButton>();
    type.Fields<&SuperToggle::m_isOn, &SuperToggle::m_group>();
    type.Field<&SuperToggle::m_onValueChanged>("OnValueChanged");
    type.Method<&SuperToggle::SetIsOn>("SetIsOn");
}

void SuperToggle::OnEnable()
{
    SuperButton::OnEnable();
    Join();
}

void SuperToggle::OnDisable()
{
    if (m_group)
        m_group->UnregisterToggle(*this);
    SuperButton::OnDisable();
}

void SuperToggle::OnDestroy()
{
    if (m_group)
        m_group->EnsureValidState();
    SuperButton::OnDestroy();
}

void SuperToggle::SetGroup(SuperToggleGroup* group)
{
    if (m_group)
        m_group->UnregisterToggle(*this);
    m_group = group;
    Join();
}

void SuperToggle::Join()
{
    if (!m_group || !IsActiveAndEnabled())
        return;
    m_group->RegisterToggle(*this);
    if (m_isOn)
        m_group->NotifyToggleOn(*this, true);
}

void SuperToggle::Set(bool value, bool sendCallback)
{
    if (std::exchange(m_isOn, value) == value)
        return;
    if (m_group && IsActiveAndEnabled())
    {
        m_isOn = value || (!m_group->m_allowSwitchOff && !m_group->AnyTogglesOn());
        if (m_isOn)
            m_group->NotifyToggleOn(*this, sendCallback);
    }
    if (sendCallback)
        m_onValueChanged.Raise(m_isOn);
}

void SuperToggle::Flip()
{
    if (IsActiveAndEnabled() && IsInteractable())
        Set(!m_isOn, true);
}

void SuperToggle::OnPointerClick(Engine::PointerEventData& eventData)
{
    SuperButton::OnPointerClick(eventData);
    if (eventData.m_button == Engine::PointerEvent::Button::Left)
        Flip();
}

void SuperToggle::OnSubmit(Engine::EventData& eventData)
{
    SuperButton::OnSubmit(eventData);
    Flip();
}

// ---- Groups --------------------------------------------------------------------------------------------------------

void SuperToggleGroup::Describe(Engine::TypeBuilder<SuperToggleGroup>& type)
{
    type.Base<Engine::Component>();
    type.Field<&SuperToggleGroup::m_allowSwitchOff>("AllowSwitchOff");
}

void SuperToggleGroup::RegisterToggle(SuperToggle& toggle)
{
    if (std::ranges::find(m_toggles, &toggle) == m_toggles.end())
        m_toggles.push_back(&toggle);
}

bool SuperToggleGroup::AnyTogglesOn() const
{
    return std::ranges::any_of(m_toggles, &SuperToggle::IsOn);
}

void SuperToggleGroup::NotifyToggleOn(const SuperToggle& toggle, bool sendCallback)
{
    const std::vector<SuperToggle*> toggles = m_toggles; // Those that hear of it may go.
    for (SuperToggle* other : toggles)
        if (other != &toggle && std::ranges::find(m_toggles, other) != m_toggles.end())
            other->Set(false, sendCallback);
}

void SuperToggleGroup::EnsureValidState()
{
    if (!m_allowSwitchOff && !m_toggles.empty() && !AnyTogglesOn())
        m_toggles.front()->Set(true, true);
}

void SuperToggleGroup::SetAllTogglesOff(bool sendCallback)
{
    const bool allowed = std::exchange(m_allowSwitchOff, true);
    const std::vector<SuperToggle*> toggles = m_toggles;
    for (SuperToggle* toggle : toggles)
        if (std::ranges::find(m_toggles, toggle) != m_toggles.end())
            toggle->Set(false, sendCallback);
    m_allowSwitchOff = allowed;
}

} // namespace UI
