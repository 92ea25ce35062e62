#pragma once

#include "engine/device/Input.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/GameObject.h"

namespace Engine
{

// What a handler learns of an event. One that has dealt with it says so.
struct EventData
{
    void Use() { m_used = true; }
    bool m_used = false;
};

// A finger or the mouse. Each has one of these from its press to its release; the mouse keeps its own.
struct PointerEventData : EventData
{
    int m_pointerId = 0;
    PointerEvent::Button m_button = PointerEvent::Button::Left;

    // On the screen, in pixels from the lower left corner.
    Vector2 m_position;
    Vector2 m_pressPosition;
    Vector2 m_delta; // Since the last event.
    Vector2 m_scrollDelta;

    // What lies under it, and the camera that shows that; no camera for a canvas over the screen.
    Ref<GameObject> m_over;
    Ref<Camera> m_overCamera;
    Ref<Camera> m_pressCamera;

    Ref<GameObject> m_pointerPress; // What took the press.
    Ref<GameObject> m_pointerClick; // What a release here would click.
    Ref<GameObject> m_pointerDrag;  // What a drag moves.
    bool m_dragging = false;
    bool m_isCancelled = false; // The device took it away: its release does nothing.
    // Whether the drag begins only behind the event system's threshold.
    bool m_useDragThreshold = true;
};

enum class MoveDirection
{
    Left,
    Up,
    Right,
    Down
};

// ---- Handlers ------------------------------------------------------------------------------------------------------
// Components that take part in events. An event comes to the object under the pointer, or else to the nearest one above
// it that handles it; there to all its handlers.

class IPointerEnterHandler
{
public:
    virtual ~IPointerEnterHandler() = default;
    virtual void OnPointerEnter(PointerEventData& eventData) = 0;
};
class IPointerExitHandler
{
public:
    virtual ~IPointerExitHandler() = default;
    virtual void OnPointerExit(PointerEventData& eventData) = 0;
};
class IPointerMoveHandler
{
public:
    virtual ~IPointerMoveHandler() = default;
    virtual void OnPointerMove(PointerEventData& eventData) = 0;
};
class IPointerDownHandler
{
public:
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(PointerEventData& eventData) = 0;
};
// Comes to what took the press, wherever the pointer is by then.
class IPointerUpHandler
{
public:
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(PointerEventData& eventData) = 0;
};
// A press and a release on the same object, without a drag between them.
class IPointerClickHandler
{
public:
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(PointerEventData& eventData) = 0;
};
class IScrollHandler
{
public:
    virtual ~IScrollHandler() = default;
    virtual void OnScroll(PointerEventData& eventData) = 0;
};

// With the press, when a drag may follow.
class IInitialisePotentialDragHandler
{
public:
    virtual ~IInitialisePotentialDragHandler() = default;
    virtual void OnInitialisePotentialDrag(PointerEventData& eventData) = 0;
};
class IBeginDragHandler
{
public:
    virtual ~IBeginDragHandler() = default;
    virtual void OnBeginDrag(PointerEventData& eventData) = 0;
};
// Only objects with one of these are dragged.
class IDragHandler
{
public:
    virtual ~IDragHandler() = default;
    virtual void OnDrag(PointerEventData& eventData) = 0;
};
class IEndDragHandler
{
public:
    virtual ~IEndDragHandler() = default;
    virtual void OnEndDrag(PointerEventData& eventData) = 0;
};

class ISelectHandler
{
public:
    virtual ~ISelectHandler() = default;
    virtual void OnSelect(EventData& eventData) = 0;
};
class IDeselectHandler
{
public:
    virtual ~IDeselectHandler() = default;
    virtual void OnDeselect(EventData& eventData) = 0;
};
// Once a frame while the object is selected. One that takes the frame's keys uses the event.
class IUpdateSelectedHandler
{
public:
    virtual ~IUpdateSelectedHandler() = default;
    virtual void OnUpdateSelected(EventData& eventData) = 0;
};
// The key that confirms, while the object is selected; and those that lead to a neighbour.
class ISubmitHandler
{
public:
    virtual ~ISubmitHandler() = default;
    virtual void OnSubmit(EventData& eventData) = 0;
};
class IMoveHandler
{
public:
    virtual ~IMoveHandler() = default;
    virtual void OnMove(EventData& eventData, MoveDirection direction) = 0;
};

} // namespace Engine
