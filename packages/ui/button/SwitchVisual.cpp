#include "packages/ui/button/SwitchVisual.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"

namespace UI
{

using Engine::RectTransform;
using Engine::Tween;

namespace
{
const Engine::RegisteredType<SwitchVisual> s_type;
} // namespace

void SwitchVisual::Describe(Engine::TypeBuilder<SwitchVisual>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SwitchVisual::m_knob, &SwitchVisual::m_distance, &SwitchVisual::m_on, &SwitchVisual::m_duration>();
}

void SwitchVisual::OnSelectionStateChanged(int selectionState, int, bool immediate)
{
    const bool isOn = (selectionState & ToggleOn) != 0;
    const float duration = immediate ? 0 : m_duration;
    OnDisable();
    m_slide = Tween::To(
                  *m_knob, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition,
                  Engine::Vector2{isOn ? m_distance : -m_distance, 0}, duration)
                  .SetEase(Engine::Ease::OutBack)
                  .IgnoreTimeScale();
    m_fade = Engine::FadeTo(*m_on, isOn ? 1 : 0, duration).IgnoreTimeScale();
    if (!immediate)
        return;
    m_slide.Kill(Tween::At::End);
    m_fade.Kill(Tween::At::End);
}

void SwitchVisual::OnDisable()
{
    m_slide.Kill();
    m_fade.Kill();
}

} // namespace UI
