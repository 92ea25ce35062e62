/*
 * Works out where a rectangle lies from its anchors, size delta, pivot and parent, and passes on
 * word of changes. Size and position are computed on demand, asking up through the parents; what
 * is kept is the size last told. A setter stores its value, marks the topmost canvas as changed
 * and, where the size may be affected, calls TellOfSize, which goes down through the children.
 * Rectangles that were just enabled or moved to another parent are handed to CanvasPass and stay
 * silent until TellNewOfSize.
 */
#include "engine/ui/canvas/RectTransform.h"

#include "engine/objects/Scene.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasPass.h"

namespace Engine
{

namespace
{

const RegisteredType<RectTransform> s_type;

constexpr Vector2 Scale(Vector2 a, Vector2 b)
{
    return {a.x * b.x, a.y * b.y};
}

} // namespace

void RectTransform::Describe(TypeBuilder<RectTransform>& type)
{
    type.Base<Transform>();
    type.Field<&RectTransform::m_anchorMin>("anchorMin");
    type.Field<&RectTransform::m_anchorMax>("anchorMax");
    type.Field<&RectTransform::m_anchoredPosition>("anchoredPosition");
    type.Field<&RectTransform::m_sizeDelta>("sizeDelta");
    type.Field<&RectTransform::m_pivot>("pivot");
}

RectTransform& RectTransform::Create(std::string name, Transform* parent)
{
    GameObject& object = GameObject::CreateDetached(std::move(name), Type::Of<RectTransform>());
    if (parent)
        object.Place(*parent);
    else
        object.Place(SceneList::Current().Active());
    return static_cast<RectTransform&>(object.GetTransform());
}

RectTransform* RectTransform::Of(Transform* transform)
{
    // Compares for the exact type, so an object of a class derived from RectTransform would count
    // as none.
    return transform && &transform->GetType() == &Type::Of<RectTransform>() ? static_cast<RectTransform*>(transform)
                                                                            : nullptr;
}

// ---- Where it lies -------------------------------------------------------------------------------------------------

Vector2 RectTransform::ParentSize() const
{
    const RectTransform* parent = ParentRect();
    return parent ? parent->Size() : Vector2();
}

Vector2 RectTransform::Size() const
{
    // With both anchors in one place the parent's size doesn't matter, and the walk upwards ends
    // here. Otherwise, in a parent 800 wide, anchors at 0.25 and 0.75 with a delta of -20 give 800
    // * 0.5 - 20 = 380.
    return m_anchorMin == m_anchorMax ? m_sizeDelta : m_sizeDelta + Scale(ParentSize(), m_anchorMax - m_anchorMin);
}

Rect RectTransform::GetRect() const
{
    const Vector2 size = Size();
    return {-m_pivot.x * size.x, -m_pivot.y * size.y, size.x, size.y};
}

// The point between the anchors that the anchored position starts from, in the parent's space.
Vector2 RectTransform::AnchorReference() const
{
    const RectTransform* parent = ParentRect();
    if (!parent)
        return {};
    // The own pivot picks the point between the anchors, and the parent's pivot is the origin of
    // its space. In a parent 800 wide with pivot 0.5, anchors 0 and 1 and an own pivot of 0.25
    // give 800 * (0.25 - 0.5) = -200.
    const Vector2 fraction = m_anchorMin + Scale(m_anchorMax - m_anchorMin, m_pivot);
    return Scale(parent->Size(), fraction - parent->m_pivot);
}

Vector3 RectTransform::LocalPosition() const
{
    const Vector2 position = AnchorReference() + m_anchoredPosition;
    return {position.x, position.y, m_position.z};
}

std::array<Vector3, 4> RectTransform::WorldCorners() const
{
    const Rect rect = GetRect();
    const Matrix toWorld = LocalToWorld();
    const auto corner = [&](float x, float y) { return Engine::TransformPoint(toWorld, {x, y, 0}); };
    return {
        corner(rect.x, rect.y), corner(rect.x, rect.YMax()), corner(rect.XMax(), rect.YMax()),
        corner(rect.XMax(), rect.y)};
}

Vector2 RectTransform::OffsetMin() const
{
    // With position 30, size delta 100 and pivot 0.5 the offsets are 30 - 50 = -20 and 30 + 50 =
    // 80. Their difference is the size delta.
    return m_anchoredPosition - Scale(m_sizeDelta, m_pivot);
}

Vector2 RectTransform::OffsetMax() const
{
    return m_anchoredPosition + Scale(m_sizeDelta, Vector2{1, 1} - m_pivot);
}

// ---- Changes -------------------------------------------------------------------------------------------------------

void RectTransform::TellOfSize()
{
    const Vector2 size = Size();
    // A size that was told already ends the descent, as the children's sizes follow from this one.
    // New rectangles wait for TellNewOfSize.
    if (m_isNew || m_toldSize == size || !GetGameObject().ActiveInHierarchy())
        return;
    // Stored before anyone is told, so a handler that leads back here with the same size stops at
    // the check above.
    m_toldSize = size;
    UIBehaviour::Tell(GetGameObject(), &UIBehaviour::OnRectTransformDimensionsChange);
    for (std::size_t i = 0; i < Children().size(); ++i) // Those told may change the children.
        if (RectTransform* child = Of(Children()[i]))
            child->TellOfSize();
}

void RectTransform::TellNewOfSize()
{
    m_isNew = false;
    // NaN equals nothing, so the comparison in TellOfSize fails and an active object is told
    // whatever its size.
    m_toldSize.x = std::numeric_limits<float>::quiet_NaN();
    TellOfSize();
}

void RectTransform::SetAnchorMin(Vector2 anchor)
{
    if (m_anchorMin == anchor)
        return;
    m_anchorMin = anchor;
    MarkChanged();
    TellOfSize();
}

void RectTransform::SetAnchorMax(Vector2 anchor)
{
    if (m_anchorMax == anchor)
        return;
    m_anchorMax = anchor;
    MarkChanged();
    TellOfSize();
}

void RectTransform::SetSizeDelta(Vector2 delta)
{
    if (m_sizeDelta == delta)
        return;
    m_sizeDelta = delta;
    MarkChanged();
    TellOfSize();
}

void RectTransform::SetAnchoredPosition(Vector2 position)
{
    if (m_anchoredPosition == position)
        return;
    m_anchoredPosition = position;
    MarkChanged();
}

void RectTransform::SetPivot(Vector2 pivot)
{
    if (m_pivot == pivot)
        return;
    // The size doesn't depend on the pivot, so there is no call of TellOfSize.
    m_pivot = pivot;
    MarkChanged();
}

void RectTransform::SetLocalPosition(const Vector3& position)
{
    m_position.z = position.z;
    // The reverse of LocalPosition. The anchor reference doesn't depend on the anchored position,
    // so a subtraction is enough.
    m_anchoredPosition = Vector2{position.x, position.y} - AnchorReference();
    MarkChanged();
}

void RectTransform::SetOffsetMin(Vector2 offset)
{
    const Vector2 change = offset - OffsetMin();
    // Moves the lower left corner and leaves the upper right one. From position 0, delta 100 and
    // pivot 0.5 the offset is -50; setting -30 is a change of 20, which gives position 10 and
    // delta 80, and the upper offset stays 10 + 40 = 50.
    SetAnchoredPosition(m_anchoredPosition + Scale(change, Vector2{1, 1} - m_pivot));
    SetSizeDelta(m_sizeDelta - change);
}

void RectTransform::SetOffsetMax(Vector2 offset)
{
    const Vector2 change = offset - OffsetMax();
    SetAnchoredPosition(m_anchoredPosition + Scale(change, m_pivot));
    SetSizeDelta(m_sizeDelta + change);
}

void RectTransform::SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size)
{
    const int axis = edge == Edge::Top || edge == Edge::Bottom ? 1 : 0;
    const bool fromEnd = edge == Edge::Top || edge == Edge::Right;
    const float anchor = fromEnd ? 1.0F : 0.0F;
    // The position leads from the edge to the pivot. With inset 10, size 100 and pivot 0.5 it is
    // 10 + 50 = 60 from the left edge, and -10 - 50 = -60 from the right one.
    const float position = fromEnd ? -inset - size * (1 - m_pivot[axis]) : inset + size * m_pivot[axis];
    if (m_anchorMin[axis] == anchor && m_anchorMax[axis] == anchor && m_anchoredPosition[axis] == position &&
        m_sizeDelta[axis] == size)
        return;
    // Written directly rather than through the setters, so that components hear of the final size
    // once and of none in between.
    m_anchorMin[axis] = m_anchorMax[axis] = anchor;
    m_anchoredPosition[axis] = position;
    m_sizeDelta[axis] = size;
    MarkChanged();
    TellOfSize();
}

void RectTransform::SetSizeWithCurrentAnchors(int axis, float size)
{
    Vector2 delta = m_sizeDelta;
    // Size solved for the delta: to be 300 wide between anchors 0 and 1 of a parent 800 wide takes
    // 300 - 800 = -500.
    delta[axis] = size - ParentSize()[axis] * (m_anchorMax[axis] - m_anchorMin[axis]);
    SetSizeDelta(delta);
}

// ---- What the canvas hears of --------------------------------------------------------------------------------------

void RectTransform::MarkChanged()
{
    Transform::MarkChanged();
    MarkCanvasChanged();
}

void RectTransform::MarkCanvasChanged()
{
    Canvas* root = nullptr;
    // Doesn't stop at the first canvas: the last one found is the topmost, and that one gets the
    // flag. The walk ends at an ancestor without a rectangle.
    for (RectTransform* rect = this; rect; rect = rect->ParentRect())
        if (rect->m_canvas)
            root = rect->m_canvas;
    if (root)
        root->m_hasChanged = true;
}

void RectTransform::OnEnable()
{
    // Enabling and moving may both happen before the next canvas update; the flag keeps the
    // rectangle from being added twice.
    if (!std::exchange(m_isNew, true))
        CanvasPass::Current().AddNew(*this);
    MarkCanvasChanged();
}

void RectTransform::OnDisable()
{
    MarkCanvasChanged();
}

void RectTransform::OnParentChanged()
{
    if (!std::exchange(m_isNew, true))
        CanvasPass::Current().AddNew(*this);
    UIBehaviour::Tell(GetGameObject(), &UIBehaviour::OnCanvasHierarchyChanged);
}

void RectTransform::OnChildrenChanged()
{
    MarkCanvasChanged();
}

void RectTransform::OnAnimationApplied()
{
    // There is no old value to compare with here, so the change is marked in any case, while
    // TellOfSize still compares.
    MarkChanged();
    TellOfSize();
}

} // namespace Engine
