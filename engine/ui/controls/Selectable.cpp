#include "engine/ui/controls/Selectable.h"

#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/events/EventSystem.h"

namespace Engine
{

namespace
{

Vector3 DirectionOf(MoveDirection direction)
{
    switch (direction)
    {
    case MoveDirection::Left:
        return {-1, 0, 0};
    case MoveDirection::Up:
        return {0, 1, 0};
    case MoveDirection::Right:
        return {1, 0, 0};
    default:
        return {0, -1, 0};
    }
}

Vector3 CentreOf(const Selectable& control)
{
    const auto corners = control.GetRectTransform().WorldCorners();
    return (corners[0] + corners[2]) / 2;
}

} // namespace

void Selectable::Colours::Visit(Archive& archive)
{
    archive.Field("normal", m_normal);
    archive.Field("highlighted", m_highlighted);
    archive.Field("pressed", m_pressed);
    archive.Field("selected", m_selected);
    archive.Field("disabled", m_disabled);
    archive.Field("fadeDuration", m_fadeDuration);
}

void Selectable::Describe(TypeBuilder<Selectable>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<&Selectable::m_interactable, &Selectable::m_targetGraphic, &Selectable::m_colours>();
    type.Method<&Selectable::SetInteractable>("SetInteractable");
    type.Method<&Selectable::Select>("Select");
}

// ---- States --------------------------------------------------------------------------------------------------------

void Selectable::SetInteractable(bool interactable)
{
    if (m_interactable == interactable)
        return;
    m_interactable = interactable;
    EventSystem* events = EventSystem::Current();
    if (!interactable && events && events->CurrentSelected() == &GetGameObject())
        events->SetSelected(nullptr);
    ShowState();
}

Selectable::SelectionState Selectable::CurrentSelectionState() const
{
    if (!IsInteractable())
        return SelectionState::Disabled;
    if (m_isPointerDown)
        return SelectionState::Pressed;
    if (m_hasSelection)
        return SelectionState::Selected;
    return m_isPointerInside ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::ShowState(bool instant)
{
    if (IsActiveAndEnabled())
        DoStateTransition(CurrentSelectionState(), instant);
}

void Selectable::DoStateTransition(SelectionState state, bool instant)
{
    if (!m_targetGraphic)
        return;
    const Colour* colours[] = {
        &m_colours.m_normal, &m_colours.m_highlighted, &m_colours.m_pressed, &m_colours.m_selected,
        &m_colours.m_disabled};
    m_targetGraphic->CrossFadeColour(*colours[int(state)], instant ? 0 : m_colours.m_fadeDuration, true);
}

void Selectable::OnEnable()
{
    const EventSystem* events = EventSystem::Current();
    m_hasSelection = events && events->CurrentSelected() == &GetGameObject();
    m_groupsAllowInteraction = CanvasGroup::AllowInteraction(GetRectTransform());
    ShowState(true);
}

void Selectable::OnDisable()
{
    m_isPointerInside = false;
    m_isPointerDown = false;
    m_hasSelection = false;
    DoStateTransition(m_interactable ? SelectionState::Normal : SelectionState::Disabled, true);
}

void Selectable::OnCanvasGroupChanged()
{
    const bool allowed = std::exchange(m_groupsAllowInteraction, CanvasGroup::AllowInteraction(GetRectTransform()));
    if (allowed != m_groupsAllowInteraction)
        ShowState();
}

void Selectable::OnAnimationApplied()
{
    ShowState();
}

// ---- Events --------------------------------------------------------------------------------------------------------

void Selectable::OnPointerEnter(PointerEventData& /*eventData*/)
{
    m_isPointerInside = true;
    ShowState();
}

void Selectable::OnPointerExit(PointerEventData& /*eventData*/)
{
    m_isPointerInside = false;
    ShowState();
}

void Selectable::OnPointerDown(PointerEventData& eventData)
{
    if (eventData.m_button != PointerEvent::Button::Left)
        return;
    if (IsInteractable())
        Select();
    m_isPointerDown = true;
    ShowState();
}

void Selectable::OnPointerUp(PointerEventData& eventData)
{
    if (eventData.m_button != PointerEvent::Button::Left)
        return;
    m_isPointerDown = false;
    ShowState();
}

void Selectable::OnSelect(EventData& /*eventData*/)
{
    m_hasSelection = true;
    ShowState();
}

void Selectable::OnDeselect(EventData& /*eventData*/)
{
    m_hasSelection = false;
    ShowState();
}

void Selectable::Select()
{
    if (EventSystem* events = EventSystem::Current())
        events->SetSelected(&GetGameObject());
}

void Selectable::OnMove(EventData& /*eventData*/, MoveDirection direction)
{
    const Vector3 from = CentreOf(*this);
    const Vector3 along = DirectionOf(direction);
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : FindObjects<Selectable>())
    {
        const Vector3 way = CentreOf(*other) - from;
        const float ahead = Dot(way, along);
        if (other == this || ahead <= 0 || !other->IsActiveAndEnabled() || !other->IsInteractable())
            continue;
        // Near ones, and those straight ahead.
        if (const float score = ahead / Dot(way, way); score > bestScore)
        {
            best = other;
            bestScore = score;
        }
    }
    if (best)
        best->Select();
}

} // namespace Engine
