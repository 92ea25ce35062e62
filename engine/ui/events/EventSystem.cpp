#include "engine/ui/events/EventSystem.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasPass.h"
#include "engine/ui/events/ExecuteEvents.h"
#include "engine/ui/graphics/Graphic.h"

#include <algorithm>

namespace Engine
{

using namespace ExecuteEvents;

namespace
{

const RegisteredType<EventSystem> s_type;
const ApplicationState<std::vector<EventSystem*>> s_enabled; // In the order in which they take the input.

bool IsBelow(const GameObject* object, const GameObject& ancestor)
{
    return object && object->GetTransform().IsChildOf(ancestor.GetTransform());
}

} // namespace

void EventSystem::Describe(TypeBuilder<EventSystem>& type)
{
    type.Base<Component>();
    type.Fields<&EventSystem::m_pixelDragThreshold>();
}

EventSystem* EventSystem::Current()
{
    return s_enabled->empty() ? nullptr : s_enabled->front();
}

void EventSystem::OnEnable()
{
    EventSystem* before = Current();
    const auto orderOf = [](const EventSystem* events) { return events->GetType().ExecutionOrder(); };
    s_enabled->insert(std::ranges::upper_bound(*s_enabled, orderOf(this), {}, orderOf), this);
    if (Current() != this)
        return;
    if (before)
        before->LetGo();
    Input::Current().m_pointers.clear(); // What was done meanwhile was meant for nobody.
    Input::Current().m_keys.clear();
}

void EventSystem::OnDisable()
{
    std::erase(*s_enabled, this);
    LetGo();
    SetSelected(nullptr);
}

void EventSystem::LetGo()
{
    for (const auto& pointer : m_pointers)
    {
        pointer->m_isCancelled = true;
        Execute(pointer->m_pointerPress.Get(), &IPointerUpHandler::OnPointerUp, *pointer);
        Hover(*pointer, nullptr);
    }
    m_pointers.clear();
}

void EventSystem::OnUpdate()
{
    // Handlers may switch this off.
    std::vector<PointerEvent> events;
    std::swap(events, Input::Current().m_pointers);
    for (const PointerEvent& event : events)
        if (IsActiveAndEnabled())
            Process(event);
    if (IsActiveAndEnabled())
        ProcessKeys();
}

void EventSystem::OnLateUpdate()
{
    Input::Current().m_keys.clear();
}

// ---- Pointers ------------------------------------------------------------------------------------------------------

EventSystem::Hit EventSystem::Raycast(Vector2 screenPoint)
{
    Hit hit;
    CanvasPass::Current().VisitAt(
        screenPoint,
        [&](const CanvasRenderer& renderer, const Canvas& canvas)
        {
            const Graphic* graphic = renderer.GetComponent<Graphic>();
            if (!graphic || !graphic->TakesPointerAt(screenPoint, canvas.ViewCamera()))
                return true;
            hit = {&graphic->GetGameObject(), canvas.ViewCamera()};
            return false;
        });
    return hit;
}

std::shared_ptr<PointerEventData> EventSystem::PointerOf(const PointerEvent& event)
{
    // The mouse's buttons are pressed and released on their own.
    const int id = event.m_id == PointerEvent::Mouse ? event.m_id - int(event.m_button) : event.m_id;
    const auto known = std::ranges::find(m_pointers, id, [](const auto& pointer) { return pointer->m_pointerId; });
    if (known != m_pointers.end())
        return *known;
    auto pointer = std::make_shared<PointerEventData>();
    pointer->m_pointerId = id;
    pointer->m_button = event.m_button;
    m_pointers.push_back(pointer);
    return pointer;
}

void EventSystem::Process(const PointerEvent& event)
{
    const std::shared_ptr<PointerEventData> held = PointerOf(event); // A handler may switch this off.
    PointerEventData& pointer = *held;
    pointer.m_used = false;
    pointer.m_isCancelled = event.m_phase == PointerEvent::Phase::Cancelled;
    pointer.m_delta = event.m_position - pointer.m_position;
    pointer.m_position = event.m_position;
    const Hit hit = Raycast(event.m_position);
    pointer.m_overCamera = hit.m_camera;
    Hover(pointer, hit.m_object);

    switch (event.m_phase)
    {
    case PointerEvent::Phase::Down:
        Press(pointer);
        break;
    case PointerEvent::Phase::Move:
        Move(pointer);
        break;
    case PointerEvent::Phase::Up:
        Release(pointer, true);
        break;
    case PointerEvent::Phase::Cancelled:
        Release(pointer, false);
        break;
    case PointerEvent::Phase::Scroll:
        pointer.m_scrollDelta = event.m_scroll;
        ExecuteHierarchy(hit.m_object, &IScrollHandler::OnScroll, pointer);
        break;
    }
}

// Everything that contains the pointer has been entered, from the object under it up to the root.
void EventSystem::Hover(PointerEventData& pointer, GameObject* over)
{
    GameObject* before = pointer.m_over.Get();
    if (before == over)
        return;
    pointer.m_over = over;
    for (GameObject* left = before; left && !IsBelow(over, *left); left = left->Parent())
        Execute(left, &IPointerExitHandler::OnPointerExit, pointer);
    for (GameObject* entered = over; entered && !IsBelow(before, *entered); entered = entered->Parent())
        Execute(entered, &IPointerEnterHandler::OnPointerEnter, pointer);
}

void EventSystem::Press(PointerEventData& pointer)
{
    GameObject* over = pointer.m_over.Get();
    pointer.m_pressPosition = pointer.m_position;
    pointer.m_pressCamera = pointer.m_overCamera;
    pointer.m_dragging = false;
    pointer.m_useDragThreshold = true;
    if (GetEventHandler<ISelectHandler>(over) != CurrentSelected())
        SetSelected(nullptr);

    pointer.m_pointerClick = GetEventHandler<IPointerClickHandler>(over);
    for (const auto& other : m_pointers) // Of two fingers on one button only the first presses it.
        if (other.get() != &pointer && other->m_pointerClick == pointer.m_pointerClick)
            pointer.m_pointerClick = nullptr;
    pointer.m_pointerPress = ExecuteHierarchy(over, &IPointerDownHandler::OnPointerDown, pointer);
    if (!pointer.m_pointerPress)
        pointer.m_pointerPress = pointer.m_pointerClick;
    pointer.m_pointerDrag = GetEventHandler<IDragHandler>(over);
    Execute(pointer.m_pointerDrag.Get(), &IInitialisePotentialDragHandler::OnInitialisePotentialDrag, pointer);
}

void EventSystem::Move(PointerEventData& pointer)
{
    ExecuteHierarchy(pointer.m_over.Get(), &IPointerMoveHandler::OnPointerMove, pointer);
    if (!pointer.m_pointerDrag)
        return;
    const float distance = Length(pointer.m_position - pointer.m_pressPosition);
    if (!pointer.m_dragging && (!pointer.m_useDragThreshold || distance >= float(m_pixelDragThreshold)))
    {
        Execute(pointer.m_pointerDrag.Get(), &IBeginDragHandler::OnBeginDrag, pointer);
        pointer.m_dragging = true;
    }
    if (!pointer.m_dragging)
        return;
    // A drag of something else, as a list, takes the press away from the button below the finger.
    if (pointer.m_pointerPress != pointer.m_pointerDrag)
    {
        Execute(pointer.m_pointerPress.Get(), &IPointerUpHandler::OnPointerUp, pointer);
        pointer.m_pointerPress = nullptr;
        pointer.m_pointerClick = nullptr;
    }
    Execute(pointer.m_pointerDrag.Get(), &IDragHandler::OnDrag, pointer);
}

void EventSystem::Release(PointerEventData& pointer, bool clicks)
{
    GameObject* press = std::exchange(pointer.m_pointerPress, nullptr).Get();
    GameObject* click = std::exchange(pointer.m_pointerClick, nullptr).Get();
    Execute(press, &IPointerUpHandler::OnPointerUp, pointer);
    if (clicks && click && GetEventHandler<IPointerClickHandler>(pointer.m_over.Get()) == click)
        Execute(click, &IPointerClickHandler::OnPointerClick, pointer);
    if (std::exchange(pointer.m_dragging, false))
        Execute(pointer.m_pointerDrag.Get(), &IEndDragHandler::OnEndDrag, pointer);
    pointer.m_pointerDrag = nullptr;
    if (pointer.m_pointerId <= PointerEvent::Mouse)
        return;
    Hover(pointer, nullptr);
    std::erase_if(m_pointers, [&](const auto& known) { return known.get() == &pointer; });
}

// ---- Selection and keys --------------------------------------------------------------------------------------------

void EventSystem::SetSelected(GameObject* selected)
{
    GameObject* before = m_selected.Get();
    if (before == selected)
        return;
    m_selected = selected;
    EventData eventData;
    Execute(before, &IDeselectHandler::OnDeselect, eventData);
    if (m_selected.Get() == selected)
        Execute(selected, &ISelectHandler::OnSelect, eventData);
}

void EventSystem::ProcessKeys()
{
    EventData update;
    Execute(CurrentSelected(), &IUpdateSelectedHandler::OnUpdateSelected, update);
    if (update.m_used)
        return;
    const std::vector<KeyEvent> keys = Input::Current().m_keys;
    for (const KeyEvent& key : keys)
    {
        const auto move = [&](MoveDirection direction)
        {
            EventData eventData;
            Execute(CurrentSelected(), &IMoveHandler::OnMove, eventData, direction);
        };
        EventData eventData;
        switch (key.m_key)
        {
        case Key::Return:
            Execute(CurrentSelected(), &ISubmitHandler::OnSubmit, eventData);
            break;
        case Key::Left:
            move(MoveDirection::Left);
            break;
        case Key::Up:
            move(MoveDirection::Up);
            break;
        case Key::Right:
            move(MoveDirection::Right);
            break;
        case Key::Down:
            move(MoveDirection::Down);
            break;
        default:
            break;
        }
    }
}

} // namespace Engine
