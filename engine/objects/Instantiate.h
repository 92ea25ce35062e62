#pragma once

#include "engine/objects/Asset.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Transform.h"

namespace Engine
{

// Copies a scene object or template with everything below it, and puts the copy into the active scene or below a
// parent, where it wakes. A component's described fields are copied; references into the original become references
// into the copy. The copy is named like the original with "(Clone)" behind.
GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);
GameObject& Instantiate(
    const GameObject& original, const Vector3& position, const Quaternion& rotation, Transform* parent = nullptr);

// The copy as it is, with the original's name, and in no scene yet.
GameObject& CopyDetached(const GameObject& original);

// The same as Instantiate for a component's scene object; gives the copy of the component.
Component& InstantiateComponent(const Component& original, Transform* parent);
template<std::derived_from<Component> T>
T& Instantiate(const T& original, Transform* parent = nullptr)
{
    return static_cast<T&>(InstantiateComponent(original, parent));
}

Asset& InstantiateAsset(const Asset& original);
template<std::derived_from<Asset> T>
T& Instantiate(const T& original)
{
    return static_cast<T&>(InstantiateAsset(original));
}

} // namespace Engine
