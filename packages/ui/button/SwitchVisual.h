#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "packages/ui/button/SuperButtonVisual.h"

namespace UI
{

// Slides the knob of a toggle from one end to the other, while the look of being on fades in or out.
class SwitchVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<SwitchVisual>& type);

private:
    Engine::Ref<Engine::RectTransform> m_knob;
    float m_distance = 0; // Of the knob from the middle.
    Engine::Ref<Engine::CanvasGroup> m_on;
    float m_duration = 0.15F;
    Engine::Tween m_slide;
    Engine::Tween m_fade;
};

} // namespace UI
