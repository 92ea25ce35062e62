#pragma once

#include "engine/maths/Matrix.h"
#include "engine/objects/Component.h"

#include <cstdint>
#include <span>

namespace Engine
{

// Where a scene object is, how it is turned and scaled, and its place in the tree of objects. Every scene object has
// one; a kind for rectangles derives from it.
class Transform : public Component
{
public:
    virtual Vector3 LocalPosition() const { return m_position; }
    const Quaternion& LocalRotation() const { return m_rotation; }
    const Vector3& LocalScale() const { return m_scale; }
    virtual void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);

    Vector3 Position() const;
    Quaternion Rotation() const;
    // The product of all scales upwards; exact while turned parents are scaled evenly.
    Vector3 LossyScale() const;
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    Matrix LocalToWorld() const;
    Matrix WorldToLocal() const { return Inverse(LocalToWorld()); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward; }

    // Whether this or an ancestor moved since the last ClearChanged.
    bool HasChanged() const;
    void ClearChanged();

    Transform* Parent() const { return m_parent; }
    Transform& Root();
    std::span<Transform* const> Children() const { return m_children; }
    bool IsChildOf(const Transform& ancestor) const; // Of itself too.

    enum class Keep
    {
        World,
        Local
    };
    // Becomes the new parent's last child, or a root of its scene. A parent below this one is refused with an error.
    void SetParent(Transform* parent, Keep keep = Keep::World);

    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);

    void OnAnimationApplied() override { MarkChanged(); }
    static void Describe(TypeBuilder<Transform>& type);

protected:
    virtual void MarkChanged();

    Vector3 m_position;

private:
    friend class ComponentLoop;
    friend class GameObject;
    friend class Scene;

    std::vector<Transform*>* Siblings() const; // None for the root of a detached tree.
    void Link(Transform* parent, Scene* scene);
    void Unlink();
    void TellOfMove(Transform* oldParent);
    std::uint64_t LastChange() const;

    Quaternion m_rotation;
    Vector3 m_scale = Vector3::One;
    Transform* m_parent = nullptr;
    std::vector<Transform*> m_children;
    std::uint64_t m_changedAt = 0; // By a count of all changes in the application.
    std::uint64_t m_seenAt = 0;
};

} // namespace Engine
