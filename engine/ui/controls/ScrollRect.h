#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/controls/ControlEvent.h"
#include "engine/ui/events/EventData.h"

namespace Engine
{

// Shows a part of a larger rectangle, the content, and lets fingers move it. Positions run from 0 to 1: from the left
// edge of the content to its right one, and from its bottom to its top.
class ScrollRect : public UIBehaviour,
                   public IInitialisePotentialDragHandler,
                   public IBeginDragHandler,
                   public IDragHandler,
                   public IEndDragHandler,
                   public IScrollHandler
{
public:
    enum class MovementType
    {
        Unrestricted,
        Elastic, // May be pulled over the edge, and springs back.
        Clamped
    };

    Ref<RectTransform> m_content;
    Ref<RectTransform> m_viewport; // None: its own rectangle.
    bool m_horizontal = true;
    bool m_vertical = true;
    MovementType m_movementType = MovementType::Elastic;
    float m_elasticity = 0.1F; // Seconds that it takes to spring back, about.
    bool m_inertia = true;
    float m_decelerationRate = 0.135F; // What is left of the speed after a second.
    float m_scrollSensitivity = 150;   // Units for one notch of the wheel.

    // With the new position, once in each frame in which it changed.
    ControlEvent<Vector2> m_onValueChanged;

    // The content's speed in units a second, while no finger holds it.
    Vector2 m_velocity;

    RectTransform& ViewRect() const { return m_viewport ? *m_viewport : GetRectTransform(); }
    Vector2 NormalisedPosition() const { return {NormalisedPosition(0), NormalisedPosition(1)}; }
    float NormalisedPosition(int axis) const;
    void SetNormalisedPosition(int axis, float value);

    void OnInitialisePotentialDrag(PointerEventData& eventData) override;
    void OnBeginDrag(PointerEventData& eventData) override;
    void OnDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    void OnScroll(PointerEventData& eventData) override;
    void OnLateUpdate() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<ScrollRect>& type);

protected:
    // Moves the content, for whatever reason.
    virtual void SetContentAnchoredPosition(Vector2 position);
    // Takes the present position as the one that speeds and changes are measured from.
    void UpdatePreviousData();

    // The content's place when the drag began.
    Vector2 m_contentStartPosition;

private:
    // The content in the viewport's space, at least as large as the viewport.
    Rect ContentBounds() const;
    // How far the content must move to leave no gap at an edge, after another movement.
    Vector2 OffsetToFit(Vector2 movement) const;
    void Move(float seconds);

    bool m_isDragging = false;
    Vector2 m_pointerStart; // In the viewport's space.
    Vector2 m_previousPosition;
    Rect m_previousContent;
    Rect m_previousView;
};
constexpr auto EnumNames(ScrollRect::MovementType)
{
    return NamesBetween<ScrollRect::MovementType::Unrestricted, ScrollRect::MovementType::Clamped>();
}

} // namespace Engine
