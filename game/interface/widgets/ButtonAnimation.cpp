/*
 * Animates a button with values from a shared ButtonUIData asset. SetState moves the y position of
 * the marked child parts for a press or release, while SetSelected changes the height and type of
 * the button itself. The two keep separate tweens, so a press doesn't break off a change of
 * height.
 */
#include "game/interface/widgets/ButtonAnimation.h"

#include "engine/objects/Values.h"

namespace Game
{

using Engine::Tween;

namespace
{
const Engine::RegisteredType<ButtonUIData> s_data;
const Engine::RegisteredType<ButtonTweenRef> s_part;
const Engine::RegisteredType<ButtonAnimation> s_animation;
} // namespace

// Only y changes; x is read back and kept.
void ButtonTweenRef::SetLocalY(float y)
{
    Place().SetAnchoredPosition({Place().AnchoredPosition().x, y});
}

void ButtonAnimation::OnWake()
{
    // The height before any selection. SetSelected reckons from it and not from the current
    // height, so repeated selections don't add up.
    if (m_layoutElement)
        m_startHeight = m_layoutElement->PreferredHeight();
}

void ButtonAnimation::OnDisable()
{
    // Idle puts the parts back without a tween, as nothing should be left halfway when the button
    // is enabled again.
    SetState(States::Idle, true);
    m_selectedTween.Kill(Tween::At::End);
}

void ButtonAnimation::SetState(States state, bool skipTween)
{
    // A release without a press before it has nothing to undo. Asking for the current state again
    // doesn't restart its tweens.
    if (state == m_currentState || (state == States::Released && m_currentState == States::Idle))
        return;
    m_currentState = state;
    // The old tweens have to go first, or two of them would set the y of the same part.
    for (Tween& tween : m_stateTweens)
        tween.Kill();
    m_stateTweens.clear();
    const ButtonUIData& data = *m_animationData;
    if (data.m_yDistance == 0)
        return;

    const bool isPressed = state == States::Pressed;
    for (ButtonTweenRef* part : GetGameObject().GetComponentsInChildren<ButtonTweenRef>())
    {
        // Reckoned from the resting place, not from where the part is now. With a distance of -10,
        // a part that rests at 4 goes to -6 when pressed and back to 4 afterwards, even if the
        // press was cut short.
        const float end = part->LocalStartY() + (isPressed ? data.m_yDistance : 0);
        if (skipTween || state == States::Idle)
            part->SetLocalY(end);
        else
            m_stateTweens.push_back(Tween::To(
                                        *part, &ButtonTweenRef::LocalY, &ButtonTweenRef::SetLocalY, end,
                                        isPressed ? data.m_pressedTime : data.m_releasedTime)
                                        .SetEase(isPressed ? data.m_pressedEase : data.m_releasedEase)
                                        .IgnoreTimeScale());
    }
}

void ButtonAnimation::SetSelected(bool selected, bool skipTween)
{
    // Stores the new value and compares the old one in a single step.
    if (std::exchange(m_currentlySelected, selected) == selected)
        return;
    m_selectedTween.Kill();
    const ButtonUIData& data = *m_animationData;
    // Comes before the check of the height, so that buttons of a fixed height change their type
    // too.
    if (data.m_setToCTSOnPress)
        m_superButton->SetButtonType(selected ? UI::SuperButtonType::CTS : UI::SuperButtonType::Default);
    if (data.m_heightDistance == 0)
        return;

    // With a start height of 100 and a distance of 20, this is 120 while selected and 100
    // otherwise.
    const float height = m_startHeight + (selected ? data.m_heightDistance : 0);
    if (skipTween)
        m_layoutElement->SetPreferredHeight(height);
    else
        m_selectedTween =
            Tween::To(
                *m_layoutElement, &Engine::LayoutElement::PreferredHeight, &Engine::LayoutElement::SetPreferredHeight,
                height, selected ? data.m_pressedTime : data.m_releasedTime)
                .SetEase(selected ? data.m_pressedEase : data.m_releasedEase)
                .IgnoreTimeScale();
}

void ButtonUIData::Describe(Engine::TypeBuilder<ButtonUIData>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&ButtonUIData::m_pressedTime>("PressedTime");
    type.Field<&ButtonUIData::m_pressedEase>("PressedEase");
    type.Field<&ButtonUIData::m_releasedTime>("ReleasedTime");
    type.Field<&ButtonUIData::m_releasedEase>("ReleasedEase");
    type.Field<&ButtonUIData::m_yDistance>("YDistance");
    type.Field<&ButtonUIData::m_heightDistance>("HeightDistance");
    type.Field<&ButtonUIData::m_setToCTSOnPress>("SetToCTSOnPress");
}

void ButtonAnimation::Describe(Engine::TypeBuilder<ButtonAnimation>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ButtonAnimation::m_animationData, &ButtonAnimation::m_layoutElement, &ButtonAnimation::m_superButton>();
}

} // namespace Game
