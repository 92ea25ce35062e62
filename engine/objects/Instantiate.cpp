/*
 * Copies object trees and assets in two passes. The first creates every object of the copy and
 * records which original it stands for; the second copies the fields and redirects references
 * through that record. The copy of a tree stays in no scene until both passes are done, so its
 * components wake with their fields filled in.
 */
#include "engine/objects/Instantiate.h"

#include "engine/objects/Scene.h"

#include <unordered_map>

namespace Engine
{

namespace
{

// Knows the copy of each original, and turns the references in copied fields to the copies.
class Copies : public Archive
{
public:
    void Add(const Object& original, Object& copy) { m_copies.emplace(original.InstanceId(), &copy); }
    // Throws std::out_of_range for an original that was not added.
    Object& Of(const Object& original) const { return *m_copies.at(original.InstanceId()); }

    void CopyFields(const Object& from)
    {
        Object& to = Of(from);
        const Type& type = from.GetType();
        // The casts to void* give the start of the most derived object, whichever base the
        // reference has. References copied here still point to the originals until VisitFields
        // hands them to Value below.
        type.CopyFields(dynamic_cast<void*>(&to), dynamic_cast<const void*>(&from));
        type.VisitFields(*this, dynamic_cast<void*>(&to));
    }

    bool IsReading() const override { return false; }
    void Value(bool&) override {}
    void Value(std::int64_t&) override {}
    void Value(float&) override {}
    void Value(double&) override {}
    void Value(std::string&) override {}
    void Value(Ref<Object>& value, const Type&) override
    {
        // A reference to something outside the copied tree is not found and stays as it is, so
        // original and copy share that target. An empty reference has id 0, which no object has.
        if (const auto found = m_copies.find(value.InstanceId()); found != m_copies.end())
            value = found->second;
    }
    std::size_t ListSize(std::size_t size) override { return size; }
    void BeginItem(std::size_t) override {}
    bool EndItem() override { return true; }
    bool BeginField(std::string_view) override { return true; }
    bool EndField() override { return true; }
    void Fail(std::string_view reason) const override { throw std::logic_error(std::string(reason)); }

private:
    std::unordered_map<std::int32_t, Object*> m_copies;
};

GameObject& CopyObjects(const GameObject& original, Copies& copies)
{
    GameObject& copy = GameObject::CreateDetached(original.Name(), original.GetTransform().GetType());
    copy.m_layer = original.m_layer;
    copy.m_hideFlags = original.m_hideFlags;
    copy.SetActive(original.ActiveSelf());
    copies.Add(original, copy);
    copies.Add(original.GetTransform(), copy.GetTransform());
    // The transform comes first in the list and CreateDetached has already made its copy; adding
    // another would throw.
    for (const Component* component : original.Components().subspan(1))
    {
        Component& added = copy.AddComponent(component->GetType());
        added.SetEnabled(component->Enabled());
        copies.Add(*component, added);
    }
    for (const Transform* child : original.GetTransform().Children())
        CopyObjects(child->GetGameObject(), copies).Place(copy.GetTransform());
    return copy;
}

GameObject& CopyTree(const GameObject& original, Copies& copies)
{
    // The record must be complete before fields are copied, since a component may refer to an
    // object that comes later in the tree.
    GameObject& copy = CopyObjects(original, copies);
    original.VisitTree(
        [&](const GameObject& object)
        {
            for (const Component* component : object.Components())
                copies.CopyFields(*component);
            return true;
        });
    return copy;
}

GameObject& CopyClone(const GameObject& original, Copies& copies)
{
    GameObject& copy = CopyTree(original, copies);
    // Only the root is renamed: "Door" becomes "Door(Clone)", while its children keep their names.
    copy.SetName(original.Name() + "(Clone)");
    return copy;
}

void Place(GameObject& object, Transform* parent)
{
    if (parent)
        object.Place(*parent);
    else
        object.Place(SceneList::Current().Active());
}

} // namespace

GameObject& CopyDetached(const GameObject& original)
{
    Copies copies;
    return CopyTree(original, copies);
}

GameObject& Instantiate(const GameObject& original, Transform* parent)
{
    Copies copies;
    GameObject& copy = CopyClone(original, copies);
    Place(copy, parent);
    return copy;
}

GameObject&
Instantiate(const GameObject& original, const Vector3& position, const Quaternion& rotation, Transform* parent)
{
    Copies copies;
    GameObject& copy = CopyClone(original, copies);
    // Position and rotation are given in world space and turned into the parent's space. With an
    // unrotated, unscaled parent at (10, 0, 0), position (12, 0, 0) becomes local (2, 0, 0). This
    // happens before Place, so that waking components already find the final pose.
    copy.GetTransform().SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
    copy.GetTransform().SetLocalRotation(parent ? Inverse(parent->Rotation()) * rotation : rotation);
    Place(copy, parent);
    return copy;
}

Component& InstantiateComponent(const Component& original, Transform* parent)
{
    Copies copies;
    Place(CopyClone(original.GetGameObject(), copies), parent);
    // The whole scene object was copied, and the record tells which of the new components matches
    // the original.
    return dynamic_cast<Component&>(copies.Of(original));
}

Asset& InstantiateAsset(const Asset& original)
{
    Copies copies;
    Object& copy = ObjectTable::Current().Add(original.GetType().Create(), original.GetType());
    copy.SetName(original.Name());
    // The asset is the only entry, so references to itself turn to the copy and those to other
    // objects stay shared.
    copies.Add(original, copy);
    copies.CopyFields(original);
    return dynamic_cast<Asset&>(copy);
}

} // namespace Engine
