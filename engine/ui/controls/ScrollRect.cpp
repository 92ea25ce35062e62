/*
 * Moves a content rectangle behind a view by drags, by the wheel and, frame by frame, by its own
 * speed. ContentBounds gives the content in the view's space, and OffsetToFit says how far it must
 * move to cover the view again; the ways of moving build on these two. A drag places the content
 * directly while Move merely measures its speed, and after the drag Move lets it glide, spring
 * back or stop at the edge. The values kept from the last change serve to measure that speed and
 * to decide whether m_onValueChanged is raised.
 */
#include "engine/ui/controls/ScrollRect.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenPoints.h"

#include <algorithm>

namespace Engine
{

namespace
{

const RegisteredType<ScrollRect> s_type;

// Moves a value to 0 as a damped spring would, in about the given time, and keeps its speed.
float SpringBack(float offset, float& speed, float seconds, float time)
{
    // The exact solution for a critically damped spring rather than a small step, so long frames
    // don't make it swing or blow up. The lower limit keeps a time of 0 from dividing by zero.
    const float omega = 2 / std::max(0.0001F, time);
    const float decay = std::exp(-omega * seconds);
    const float pull = (speed + omega * offset) * seconds;
    speed = (speed - omega * pull) * decay;
    return (offset + pull) * decay;
}

// The further it is pulled over the edge, the less it follows.
float Stretch(float overshoot, float viewSize)
{
    // Approaches the view's size but doesn't reach it: in a view of 100 an overshoot of 100
    // becomes (1 - 1 / 1.55) * 100, about 35.5. The sign is kept.
    return std::copysign((1 - 1 / (std::abs(overshoot) * 0.55F / viewSize + 1)) * viewSize, overshoot);
}

} // namespace

void ScrollRect::Describe(TypeBuilder<ScrollRect>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<
        &ScrollRect::m_content, &ScrollRect::m_viewport, &ScrollRect::m_horizontal, &ScrollRect::m_vertical,
        &ScrollRect::m_movementType, &ScrollRect::m_elasticity, &ScrollRect::m_inertia, &ScrollRect::m_decelerationRate,
        &ScrollRect::m_scrollSensitivity, &ScrollRect::m_onValueChanged>();
}

// ---- Positions -----------------------------------------------------------------------------------------------------

Rect ScrollRect::ContentBounds() const
{
    const RectTransform& view = ViewRect();
    const Rect seen = view.GetRect();
    const Rect own = m_content->GetRect();
    const Vector3 scale = m_content->LocalScale();
    const Vector3 place = view.InverseTransformPoint(m_content->Position());
    // The place is that of the content's pivot, from which its own rectangle is measured.
    Rect bounds{place.x + own.x * scale.x, place.y + own.y * scale.y, own.width * scale.x, own.height * scale.y};

    const Vector2 pivot = m_content->Pivot();
    // Content smaller than the view counts as filling it, with the rest added according to the
    // pivot. At 200 high in a view of 300 with pivot 1, all 100 go below, so a short list rests at
    // the top.
    const Vector2 missing{std::max(0.0F, seen.width - bounds.width), std::max(0.0F, seen.height - bounds.height)};
    return {
        bounds.x - missing.x * pivot.x, bounds.y - missing.y * pivot.y, bounds.width + missing.x,
        bounds.height + missing.y};
}

float ScrollRect::NormalisedPosition(int axis) const
{
    if (!m_content)
        return 0;
    const Rect view = ViewRect().GetRect();
    const Rect content = ContentBounds();
    const float hidden = content.Size()[axis] - view.Size()[axis];
    const float passed = view.Min()[axis] - content.Min()[axis];
    // With content of 500 in a view of 200, 300 are hidden; if 75 of them lie before the view's
    // lower end, the result is 0.25. With next to nothing hidden there is no fraction to form, and
    // it is 0 or 1.
    return hidden > 0.01F ? passed / hidden : float(passed > 0);
}

void ScrollRect::SetNormalisedPosition(int axis, float value)
{
    if (!m_content)
        return;
    const Rect view = ViewRect().GetRect();
    const Rect content = ContentBounds();
    const float hidden = content.Size()[axis] - view.Size()[axis];
    // Where the content's lower end should be, less where it is. With the view at 0, a value of
    // 0.25 and 300 hidden it should be at -75; from -30 that is a change of -45.
    const float change = view.Min()[axis] - value * hidden - content.Min()[axis];
    if (std::abs(change) <= 0.01F)
        return;
    Vector2 position = m_content->AnchoredPosition();
    position[axis] += change;
    // Otherwise a glide would carry the content away from the place just set.
    m_velocity[axis] = 0;
    SetContentAnchoredPosition(position);
}

void ScrollRect::SetContentAnchoredPosition(Vector2 position)
{
    const Vector2 before = m_content->AnchoredPosition();
    m_content->SetAnchoredPosition({m_horizontal ? position.x : before.x, m_vertical ? position.y : before.y});
}

Vector2 ScrollRect::OffsetToFit(Vector2 movement) const
{
    Vector2 offset;
    if (m_movementType == MovementType::Unrestricted)
        return offset;
    const Rect view = ViewRect().GetRect();
    const Rect content = ContentBounds();
    for (const int axis : {0, 1})
    {
        if (!(axis == 0 ? m_horizontal : m_vertical))
            continue;
        const float min = content.Min()[axis] + movement[axis];
        const float max = min + content.Size()[axis];
        const float viewMin = view.Min()[axis];
        const float viewMax = viewMin + view.Size()[axis];
        // Content that ends at 150 in a view that ends at 200 gets 50. ContentBounds is never
        // smaller than the view, so there can't be a gap at both ends, and one branch is enough.
        if (max < viewMax - 0.001F)
            offset[axis] = viewMax - max;
        else if (min > viewMin + 0.001F)
            offset[axis] = viewMin - min;
    }
    return offset;
}

// ---- Drags ---------------------------------------------------------------------------------------------------------

void ScrollRect::OnInitialisePotentialDrag(PointerEventData& eventData)
{
    if (eventData.m_button == PointerEvent::Button::Left)
        m_velocity = {};
}

void ScrollRect::OnBeginDrag(PointerEventData& eventData)
{
    const auto place = ScreenPointToLocalPoint(ViewRect(), eventData.m_position, eventData.m_pressCamera.Get());
    if (eventData.m_button != PointerEvent::Button::Left || !m_content || !place)
        return;
    // Both starting places are kept, and OnDrag computes from them each time, so that errors don't
    // add up over a long drag. The view's space is used because it doesn't move along with the
    // content.
    m_pointerStart = *place;
    m_contentStartPosition = m_content->AnchoredPosition();
    m_isDragging = true;
}

void ScrollRect::OnDrag(PointerEventData& eventData)
{
    const auto place = ScreenPointToLocalPoint(ViewRect(), eventData.m_position, eventData.m_pressCamera.Get());
    if (!m_isDragging || !m_content || !place)
        return;
    Vector2 position = m_contentStartPosition + *place - m_pointerStart;
    const Vector2 offset = OffsetToFit(position - m_content->AnchoredPosition());
    position += offset;
    if (m_movementType == MovementType::Elastic)
    {
        const Vector2 view = ViewRect().Size();
        // The offset has brought the content back to the edge; this lets out the softened part
        // again. Pulled 100 too far in a view of 100, the offset is -100 and Stretch gives about
        // -35.5, so subtracting it leaves the content 35.5 past the edge.
        position -=
            {offset.x != 0 ? Stretch(offset.x, view.x) : 0.0F, offset.y != 0 ? Stretch(offset.y, view.y) : 0.0F};
    }
    SetContentAnchoredPosition(position);
}

void ScrollRect::OnEndDrag(PointerEventData& eventData)
{
    if (eventData.m_button == PointerEvent::Button::Left)
        m_isDragging = false;
}

void ScrollRect::OnScroll(PointerEventData& eventData)
{
    if (!m_content)
        return;
    // A wheel moves a list that only goes sideways as well.
    Vector2 notches = eventData.m_scrollDelta;
    if (!m_vertical && notches.x == 0)
        notches = {-notches.y, 0};
    const Vector2 movement{notches.x * m_scrollSensitivity, -notches.y * m_scrollSensitivity};
    // The offset is for the place after the movement, so the wheel stops at the edge in elastic
    // mode as well.
    SetContentAnchoredPosition(m_content->AnchoredPosition() + movement + OffsetToFit(movement));
}

void ScrollRect::OnDisable()
{
    m_isDragging = false;
    m_velocity = {};
}

// ---- Every frame ---------------------------------------------------------------------------------------------------

void ScrollRect::OnLateUpdate()
{
    if (!m_content)
        return;
    // Unscaled, so scrolling doesn't depend on the game's time scale. Move divides by the time and
    // must not get 0.
    if (const float seconds = Clock::Current().UnscaledDeltaTime(); seconds > 0)
        Move(seconds);
    // Compares sizes as well as the position, so a content or view that was resized from elsewhere
    // raises the event too.
    if (m_previousPosition == m_content->AnchoredPosition() && m_previousContent == ContentBounds() &&
        m_previousView == ViewRect().GetRect())
        return;
    m_onValueChanged.Raise(NormalisedPosition());
    // A handler may have taken the content away.
    if (m_content)
        UpdatePreviousData();
}

void ScrollRect::Move(float seconds)
{
    Vector2 position = m_content->AnchoredPosition();
    if (m_isDragging)
    {
        const Vector2 speed = (position - m_previousPosition) / seconds;
        // Blends the measured speeds, so one uneven frame doesn't decide the glide: a frame of
        // 0.02 seconds counts for 0.2.
        if (m_inertia)
            m_velocity = Lerp(m_velocity, speed, std::min(1.0F, seconds * 10));
        return;
    }
    const Vector2 offset = OffsetToFit({});
    if (offset == Vector2() && m_velocity == Vector2())
        return;
    for (const int axis : {0, 1})
    {
        float& speed = m_velocity[axis];
        if (m_movementType == MovementType::Elastic && offset[axis] != 0)
        {
            // The spring runs towards 0, so it gets the distance from the edge. With an offset of
            // 50 it starts at -50; if -40 is left, the content moves by 10.
            float left = SpringBack(-offset[axis], speed, seconds, m_elasticity);
            // A spring only comes ever closer. Ending it here puts the content right at the edge.
            if (std::abs(speed) < 1 && std::abs(left) < 0.1F)
                left = speed = 0;
            position[axis] += offset[axis] + left;
        }
        else if (m_inertia)
        {
            // The rate is the share of speed left after a second, whatever the frame rate: at
            // 0.25, half is left after 0.5 seconds.
            speed *= std::pow(m_decelerationRate, seconds);
            if (std::abs(speed) < 1)
                speed = 0;
            position[axis] += speed * seconds;
        }
        else
            speed = 0;
    }
    // Takes back what this frame's glide went over the edge, before the content is placed.
    if (m_movementType == MovementType::Clamped)
        position += OffsetToFit(position - m_content->AnchoredPosition());
    SetContentAnchoredPosition(position);
}

void ScrollRect::UpdatePreviousData()
{
    m_previousPosition = m_content->AnchoredPosition();
    m_previousContent = ContentBounds();
    m_previousView = ViewRect().GetRect();
}

} // namespace Engine
