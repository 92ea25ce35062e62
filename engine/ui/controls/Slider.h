#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/controls/ControlEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Engine
{

// A bar that shows a value, and takes one from a finger while it is interactable.
class Slider : public Selectable, public IInitialisePotentialDragHandler, public IDragHandler
{
public:
    enum class Direction
    {
        LeftToRight,
        RightToLeft,
        BottomToTop,
        TopToBottom
    };

    ControlEvent<float> m_onValueChanged;

    float Value() const { return m_value; }
    void SetValue(float value);
    void SetValueWithoutNotify(float value);
    float MaxValue() const { return m_maxValue; }
    void SetMaxValue(float value);
    // From 0 to 1.
    float NormalisedValue() const;
    void SetNormalisedValue(float value) { SetValue(Lerp(m_minValue, m_maxValue, value)); }

    void OnPointerDown(PointerEventData& eventData) override;
    void OnInitialisePotentialDrag(PointerEventData& eventData) override;
    void OnDrag(PointerEventData& eventData) override;
    void OnMove(EventData& eventData, MoveDirection direction) override;
    void OnEnable() override;
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<Slider>& type);

private:
    int Axis() const { return int(m_direction) / 2; }
    bool IsReversed() const { return int(m_direction) % 2 == 1; }
    void FollowPointer(const PointerEventData& eventData);
    void UpdateVisuals();

    // Their anchors follow the value; each lies in an area of its own.
    Ref<RectTransform> m_fillRect;
    Ref<RectTransform> m_handleRect;
    Direction m_direction = Direction::LeftToRight;
    float m_minValue = 0;
    float m_maxValue = 1;
    bool m_wholeNumbers = false;
    float m_value = 0;
    Vector2 m_grip; // From the handle's middle to the finger that holds it.
};
constexpr auto EnumNames(Slider::Direction)
{
    return NamesBetween<Slider::Direction::LeftToRight, Slider::Direction::TopToBottom>();
}

} // namespace Engine
