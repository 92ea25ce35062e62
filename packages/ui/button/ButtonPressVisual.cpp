#include "packages/ui/button/ButtonPressVisual.h"

#include "engine/objects/Values.h"
#include "packages/ui/button/SuperButton.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ButtonPressVisual> s_type;
} // namespace

void ButtonPressVisual::Describe(Engine::TypeBuilder<ButtonPressVisual>& type)
{
    type.Base<Engine::Component>();
    type.Field<&ButtonPressVisual::m_pressedScale>("m_pressedScale");
    type.Field<&ButtonPressVisual::m_pressDuration>("m_pressDuration");
    type.Field<&ButtonPressVisual::m_releaseDuration>("m_releaseDuration");
}

void ButtonPressVisual::OnSelectionStateChanged(int selectionState, int, bool)
{
    const bool isPressed = (selectionState & Pressed) != 0;
    const auto* button = GetGameObject().GetComponentInParent<SuperButton>();
    if (std::exchange(m_isPressed, isPressed) == isPressed || !button)
        return;
    m_button = &button->GetTransform();
    m_tween.Kill();
    m_tween =
        Engine::Tween::To(
            *m_button, &Engine::Transform::LocalScale, &Engine::Transform::SetLocalScale,
            Engine::Vector3::One * (isPressed ? m_pressedScale : 1), isPressed ? m_pressDuration : m_releaseDuration)
            .SetEase(isPressed ? Engine::Ease::OutQuad : Engine::Ease::OutBack)
            .IgnoreTimeScale();
}

// It may serve another button next.
void ButtonPressVisual::OnDisable()
{
    m_tween.Kill();
    if (std::exchange(m_isPressed, false) && m_button)
        m_button->SetLocalScale(Engine::Vector3::One);
}

} // namespace UI
