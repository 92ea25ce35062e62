/*
 * Works out world positions, rotations and scales by climbing from a transform through its
 * parents, and keeps the tree of objects. Only local values are stored, so moving a parent needs
 * no update of its children. The setters of local values stamp the transform with a count shared
 * by the application, by which HasChanged later tells. A change of parent goes through Link, which
 * needs the old parent and scene still in place; SetParent adds the world place and the notices
 * around it.
 */
#include "engine/objects/Transform.h"

#include "engine/context/Context.h"
#include "engine/objects/ComponentLoop.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Values.h"

#include <algorithm>

namespace Engine
{

namespace
{

struct ChangeCount
{
    std::uint64_t m_value = 0;
};

const ApplicationState<ChangeCount> s_changes;
const RegisteredType<Transform> s_type;

// Zero where the scale has flattened the axis: there is no way back.
Vector3 Unscale(const Vector3& v, const Vector3& scale)
{
    const auto divide = [](float a, float b) { return b == 0 ? 0 : a / b; };
    return {divide(v.x, scale.x), divide(v.y, scale.y), divide(v.z, scale.z)};
}

} // namespace

void Transform::Describe(TypeBuilder<Transform>& type)
{
    // Archives and CopyFields write straight to these members, without the setters, so that alone
    // raises no change count.
    type.Base<Component>();
    type.Field<&Transform::m_position>("position");
    type.Field<&Transform::m_rotation>("rotation");
    type.Field<&Transform::m_scale>("scale");
}

// ---- Place in space ------------------------------------------------------------------------------------------------

void Transform::SetLocalPosition(const Vector3& position)
{
    m_position = position;
    MarkChanged();
}

void Transform::SetLocalRotation(const Quaternion& rotation)
{
    m_rotation = rotation;
    MarkChanged();
}

void Transform::SetLocalScale(const Vector3& scale)
{
    m_scale = scale;
    MarkChanged();
}

Vector3 Transform::Position() const
{
    return m_parent ? m_parent->TransformPoint(LocalPosition()) : LocalPosition();
}

Quaternion Transform::Rotation() const
{
    return m_parent ? m_parent->Rotation() * m_rotation : m_rotation;
}

Vector3 Transform::LossyScale() const
{
    return m_parent ? Scale(m_parent->LossyScale(), m_scale) : m_scale;
}

void Transform::SetPosition(const Vector3& position)
{
    SetLocalPosition(m_parent ? m_parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation)
{
    SetLocalRotation(m_parent ? Inverse(m_parent->Rotation()) * rotation : rotation);
}

Vector3 Transform::TransformPoint(const Vector3& local) const
{
    // Scale, then turn, then shift, then the same for each parent. Without turns, local x 3 under
    // position 10 and scale 2 gives 10 + 2 * 3 = 16. InverseTransformPoint undoes this from the
    // root downwards: (16 - 10) / 2 = 3.
    const Vector3 point = LocalPosition() + m_rotation * Scale(m_scale, local);
    return m_parent ? m_parent->TransformPoint(point) : point;
}

Vector3 Transform::InverseTransformPoint(const Vector3& world) const
{
    const Vector3 point = m_parent ? m_parent->InverseTransformPoint(world) : world;
    return Unscale(Inverse(m_rotation) * (point - LocalPosition()), m_scale);
}

Matrix Transform::LocalToWorld() const
{
    const Matrix local = Matrix::Place(LocalPosition(), m_rotation, m_scale);
    return m_parent ? m_parent->LocalToWorld() * local : local;
}

void Transform::MarkChanged()
{
    m_changedAt = ++s_changes->m_value;
}

std::uint64_t Transform::LastChange() const
{
    return m_parent ? std::max(m_changedAt, m_parent->LastChange()) : m_changedAt;
}

bool Transform::HasChanged() const
{
    return LastChange() > m_seenAt;
}

void Transform::ClearChanged()
{
    // Takes the shared count, which no stamp exceeds, so changes of parents are seen too. With the
    // count at 9 this stores 9, and the next change to this or a parent is stamped 10 or more.
    m_seenAt = s_changes->m_value;
}

// ---- Place in the tree ---------------------------------------------------------------------------------------------

Transform& Transform::Root()
{
    return m_parent ? m_parent->Root() : *this;
}

bool Transform::IsChildOf(const Transform& ancestor) const
{
    return this == &ancestor || (m_parent && m_parent->IsChildOf(ancestor));
}

std::vector<Transform*>* Transform::Siblings() const
{
    if (m_parent)
        return &m_parent->m_children;
    Scene* scene = GetGameObject().GetScene();
    return scene ? &scene->m_roots : nullptr;
}

void Transform::SetParent(Transform* parent, Keep keep)
{
    if (parent == m_parent)
        return;
    if (parent && parent->IsChildOf(*this))
        throw std::invalid_argument("An object can't be put below itself: " + Name());

    // Read before Link, since they are worked out through the old parent.
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();
    const Vector3 scale = LossyScale();
    Transform* oldParent = m_parent;
    Link(parent, parent ? parent->GetGameObject().GetScene() : GetGameObject().GetScene());
    if (keep == Keep::World)
    {
        SetPosition(position);
        SetRotation(rotation);
        // A world scale of 6 below a parent of 2 becomes 3 locally.
        SetLocalScale(parent ? Unscale(scale, parent->LossyScale()) : scale);
    }
    TellOfMove(oldParent);
}

// Whoever is told of the move finds the object in its place.
void Transform::TellOfMove(Transform* oldParent)
{
    ComponentLoop& loop = ComponentLoop::Current();
    GameObject* object = &GetGameObject();
    if (oldParent)
        loop.NotifyChildrenChanged(*oldParent);
    loop.Refresh(std::span(&object, 1));
    loop.NotifyParentChanged(*this);
    if (m_parent)
        loop.NotifyChildrenChanged(*m_parent);
}

void Transform::Link(Transform* parent, Scene* scene)
{
    // Must come first: Siblings finds the list to leave by the old parent and scene. For the same
    // reason the new ones are set before the list to join is looked up.
    Unlink();
    m_parent = parent;
    GetGameObject().VisitTree(
        [scene](GameObject& object)
        {
            object.m_scene = scene;
            return true;
        });
    if (auto* siblings = Siblings())
        siblings->push_back(this);
    // With Link(nullptr, nullptr), as Scene::Clear calls it, this is false, so that object isn't
    // spared.
    if (parent ? !ComponentLoop::IsBeingDestroyed(parent->GetGameObject()) : scene != nullptr)
        ComponentLoop::Spare(GetGameObject());
    // Needed even when the local values stay the same: the new parent's stamp may be older than
    // m_seenAt, and the move would go unnoticed.
    MarkChanged();
}

void Transform::Unlink()
{
    if (auto* siblings = Siblings())
        std::erase(*siblings, this);
    m_parent = nullptr;
}

std::size_t Transform::SiblingIndex() const
{
    const auto* siblings = Siblings();
    return siblings ? std::size_t(std::ranges::find(*siblings, this) - siblings->begin()) : 0;
}

void Transform::SetSiblingIndex(std::size_t index)
{
    auto* siblings = Siblings();
    if (!siblings)
        return;
    std::erase(*siblings, this);
    // The size is that after the erase. Moving A in A, B, C to index 2 leaves B, C and then gives
    // B, C, A; a larger index does the same.
    siblings->insert(siblings->begin() + std::ptrdiff_t(std::min(index, siblings->size())), this);
    if (m_parent)
        ComponentLoop::Current().NotifyChildrenChanged(*m_parent);
}

} // namespace Engine
