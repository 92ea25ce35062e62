#pragma once

#include "engine/animation/Tween.h"
#include "packages/ui/button/SuperButtonVisual.h"

namespace UI
{

// Lets a button give way under the finger, and spring back.
class ButtonPressVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<ButtonPressVisual>& type);

private:
    float m_pressedScale = 0.94F;
    float m_pressDuration = 0.06F;
    float m_releaseDuration = 0.25F;

    bool m_isPressed = false;
    Engine::Ref<Engine::Transform> m_button;
    Engine::Tween m_tween;
};

} // namespace UI
