/*
 * Turns clicks and submits into the events of two controls: a button raises m_onClick, a toggle
 * changes its state and raises m_onValueChanged. Input goes through Press and Flip, which do
 * nothing unless the control is active, enabled and interactable. SetIsOn doesn't ask for that.
 */
#include "engine/ui/controls/Button.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<Button> s_button;
const RegisteredType<Toggle> s_toggle;
} // namespace

void Button::Describe(TypeBuilder<Button>& type)
{
    type.Base<Selectable>();
    type.Fields<&Button::m_onClick>();
    type.Method<&Button::Press>("Press");
}

void Button::Press()
{
    if (IsActiveAndEnabled() && IsInteractable())
        m_onClick.Raise();
}

void Button::OnPointerClick(PointerEventData& /*eventData*/)
{
    Press();
}

void Button::OnSubmit(EventData& /*eventData*/)
{
    Press();
}

void Toggle::Describe(TypeBuilder<Toggle>& type)
{
    type.Base<Selectable>();
    type.Fields<&Toggle::m_isOn, &Toggle::m_graphic, &Toggle::m_onValueChanged>();
    type.Method<&Toggle::SetIsOn>("SetIsOn");
}

void Toggle::SetIsOn(bool isOn)
{
    if (m_isOn == isOn)
        return;
    // The state changes before the event, so handlers see the new value in IsOn, and one that sets
    // the same value again ends at the check above.
    SetIsOnWithoutNotify(isOn);
    m_onValueChanged.Raise(isOn);
}

void Toggle::SetIsOnWithoutNotify(bool isOn)
{
    m_isOn = isOn;
    if (m_graphic)
        m_graphic->CrossFadeColour({1, 1, 1, isOn ? 1.0F : 0.0F}, 0, true);
}

void Toggle::Flip()
{
    if (IsActiveAndEnabled() && IsInteractable())
        SetIsOn(!m_isOn);
}

void Toggle::OnPointerClick(PointerEventData& eventData)
{
    if (eventData.m_button == PointerEvent::Button::Left)
        Flip();
}

void Toggle::OnSubmit(EventData& /*eventData*/)
{
    Flip();
}

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    // Brings the graphic in line with the stored state, without telling the handlers.
    SetIsOnWithoutNotify(m_isOn);
}

} // namespace Engine
