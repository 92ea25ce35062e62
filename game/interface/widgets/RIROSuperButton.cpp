#include "game/interface/widgets/RIROSuperButton.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROPopup.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using States = ButtonAnimation::States;

namespace
{
const Engine::RegisteredType<RIROSuperButton> s_button;
const Engine::RegisteredType<RIROSuperToggle> s_toggle;
} // namespace

// ---- Under a finger ------------------------------------------------------------------------------------------------

template<std::derived_from<UI::SuperButton> T>
void RespondingControl<T>::OnPointerDown(Engine::PointerEventData& eventData)
{
    T::OnPointerDown(eventData);
    if (!this->IsInteractable())
        return;
    SetState(States::Pressed);
    m_pressedSound.PlayOneShot();
}

template<std::derived_from<UI::SuperButton> T>
void RespondingControl<T>::OnPointerUp(Engine::PointerEventData& eventData)
{
    T::OnPointerUp(eventData);
    SetState(States::Released);
    if (this->IsInteractable())
        m_releaseSound.PlayOneShot();
}

// Another window may take the controls while a finger is down.
template<std::derived_from<UI::SuperButton> T>
void RespondingControl<T>::OnDisable()
{
    T::OnDisable();
    SetState(States::Released);
}

template<std::derived_from<UI::SuperButton> T>
void RespondingControl<T>::SetState(States state)
{
    if (m_buttonAnimation)
        m_buttonAnimation->SetState(state, false);
}

template<std::derived_from<UI::SuperButton> T>
void RespondingControl<T>::Describe(Engine::TypeBuilder<RespondingControl>& type)
{
    type.template Base<T>();
    type.template Field<&RespondingControl::m_buttonAnimation>("m_buttonAnimation");
    type.template Field<&RespondingControl::m_pressedSound>("m_pressedSound");
    type.template Field<&RespondingControl::m_releaseSound>("m_releaseSound");
}

template class RespondingControl<UI::SuperButton>;
template class RespondingControl<UI::SuperToggle>;

// ---- To another screen ---------------------------------------------------------------------------------------------

void RIROSuperButton::FlowManagerTrigger(const std::string& trigger)
{
    RIROPopup::Of(*this).Flow().Trigger(trigger);
}

void RIROSuperButton::FlowManagerTriggerWithContext(const std::string& triggerWithContext)
{
    const std::size_t dash = std::min(triggerWithContext.find('-'), triggerWithContext.size());
    const std::string trigger = triggerWithContext.substr(0, dash);
    std::string context = triggerWithContext.substr(std::min(dash + 1, triggerWithContext.size()));
    context.resize(std::min(context.find('-'), context.size()));
    if (context.empty())
        Core::Log::Warning(
            LogID::CORE, "TriggerWithContext '{0}' has no Context. Still attempting to Trigger", trigger);
    RIROPopup::Of(*this).Flow().TriggerWithContext(trigger, context);
}

void RIROSuperToggle::FlowManagerTrigger(const std::string& trigger)
{
    if (!IsOn())
        RIROPopup::Of(*this).Flow().Trigger(trigger);
}

void RIROSuperToggle::FlowManagerReliableTrigger(const std::string& trigger)
{
    if (!IsOn())
        RIROPopup::Of(*this).Flow().ReliableTrigger(trigger);
}

// ---- Toggles -------------------------------------------------------------------------------------------------------

void RIROSuperToggle::OnWake()
{
    m_buttonAnimation = GetComponent<ButtonAnimation>();
    m_onValueChanged.Add([this](bool isOn) { OnToggleValueChanged(isOn); });
}

void RIROSuperToggle::OnStart()
{
    if (m_buttonAnimation)
        m_buttonAnimation->SetSelected(IsOn(), true);
}

void RIROSuperToggle::OnToggleValueChanged(bool isOn)
{
    if (m_buttonAnimation)
        m_buttonAnimation->SetSelected(isOn, false);
}

void RIROSuperButton::Describe(Engine::TypeBuilder<RIROSuperButton>& type)
{
    type.Base<RespondingControl<UI::SuperButton>>();
    type.Method<&RIROSuperButton::FlowManagerTrigger>("FlowManagerTrigger");
    type.Method<&RIROSuperButton::FlowManagerTriggerWithContext>("FlowManagerTriggerWithContext");
}

void RIROSuperToggle::Describe(Engine::TypeBuilder<RIROSuperToggle>& type)
{
    type.Base<RespondingControl<UI::SuperToggle>>();
    type.Method<&RIROSuperToggle::FlowManagerTrigger>("FlowManagerTrigger");
    type.Method<&RIROSuperToggle::FlowManagerReliableTrigger>("FlowManagerReliableTrigger");
}

} // namespace Game
