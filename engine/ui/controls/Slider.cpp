#include "engine/ui/controls/Slider.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenPoints.h"

#include <algorithm>

namespace Engine
{

namespace
{
const RegisteredType<Slider> s_type;
} // namespace

void Slider::Describe(TypeBuilder<Slider>& type)
{
    type.Base<Selectable>();
    type.Fields<
        &Slider::m_fillRect, &Slider::m_handleRect, &Slider::m_direction, &Slider::m_minValue, &Slider::m_maxValue,
        &Slider::m_wholeNumbers, &Slider::m_value, &Slider::m_onValueChanged>();
    type.Method<&Slider::SetValue>("SetValue");
}

void Slider::SetValue(float value)
{
    const float before = m_value;
    SetValueWithoutNotify(value);
    if (m_value != before)
        m_onValueChanged.Raise(m_value);
}

void Slider::SetValueWithoutNotify(float value)
{
    value = std::clamp(value, std::min(m_minValue, m_maxValue), std::max(m_minValue, m_maxValue));
    m_value = m_wholeNumbers ? std::round(value) : value;
    UpdateVisuals();
}

void Slider::SetMaxValue(float value)
{
    m_maxValue = value;
    SetValueWithoutNotify(m_value);
}

float Slider::NormalisedValue() const
{
    return m_minValue == m_maxValue ? 0 : std::clamp((m_value - m_minValue) / (m_maxValue - m_minValue), 0.0F, 1.0F);
}

void Slider::UpdateVisuals()
{
    const float place = IsReversed() ? 1 - NormalisedValue() : NormalisedValue();
    const auto anchor = [this](RectTransform* rect, float from, float to)
    {
        if (!rect)
            return;
        Vector2 min{0, 0};
        Vector2 max{1, 1};
        min[Axis()] = from;
        max[Axis()] = to;
        rect->SetAnchorMin(min);
        rect->SetAnchorMax(max);
    };
    anchor(m_fillRect.Get(), IsReversed() ? place : 0, IsReversed() ? 1 : place);
    anchor(m_handleRect.Get(), place, place);
}

void Slider::OnEnable()
{
    Selectable::OnEnable();
    SetValueWithoutNotify(m_value);
}

void Slider::OnAnimationApplied()
{
    Selectable::OnAnimationApplied();
    SetValueWithoutNotify(m_value);
}

// ---- Pointers and keys ---------------------------------------------------------------------------------------------

void Slider::OnPointerDown(PointerEventData& eventData)
{
    Selectable::OnPointerDown(eventData);
    m_grip = {};
    const Camera* camera = eventData.m_pressCamera.Get();
    if (m_handleRect && RectangleContainsScreenPoint(*m_handleRect, eventData.m_position, camera))
    {
        const Rect handle = m_handleRect->GetRect();
        m_grip =
            *ScreenPointToLocalPoint(*m_handleRect, eventData.m_position, camera) - handle.Min() - handle.Size() / 2;
    }
    else
        FollowPointer(eventData);
}

void Slider::OnInitialisePotentialDrag(PointerEventData& eventData)
{
    eventData.m_useDragThreshold = false;
}

void Slider::OnDrag(PointerEventData& eventData)
{
    FollowPointer(eventData);
}

void Slider::FollowPointer(const PointerEventData& eventData)
{
    const RectTransform* moved = m_handleRect ? m_handleRect.Get() : m_fillRect.Get();
    const RectTransform* area = moved ? moved->ParentRect() : nullptr;
    if (!area || !IsActiveAndEnabled() || !IsInteractable() || eventData.m_button != PointerEvent::Button::Left)
        return;
    const Rect rect = area->GetRect();
    const auto place = ScreenPointToLocalPoint(*area, eventData.m_position, eventData.m_pressCamera.Get());
    if (!place || rect.Size()[Axis()] <= 0)
        return;
    const float along = (*place - m_grip - rect.Min())[Axis()] / rect.Size()[Axis()];
    SetNormalisedValue(std::clamp(IsReversed() ? 1 - along : along, 0.0F, 1.0F));
}

void Slider::OnMove(EventData& eventData, MoveDirection direction)
{
    const bool isUpright = direction == MoveDirection::Up || direction == MoveDirection::Down;
    if (int(isUpright) != Axis() || !IsInteractable())
        return Selectable::OnMove(eventData, direction);
    const bool grows = (direction == MoveDirection::Right || direction == MoveDirection::Up) != IsReversed();
    const float step = m_wholeNumbers ? 1 : (m_maxValue - m_minValue) / 10;
    SetValue(m_value + (grows ? step : -step));
}

} // namespace Engine
