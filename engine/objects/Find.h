#pragma once

#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"

namespace Engine
{

// Every component of a class or interface in the loaded scenes, in their order.
template<class T>
std::vector<T*> FindObjects(bool includeInactive = false)
{
    std::vector<T*> found;
    for (Transform* root : SceneList::Current().Roots())
        for (T* component : root->GetGameObject().GetComponentsInChildren<T>(includeInactive))
            found.push_back(component);
    return found;
}

template<class T>
T* FindObject(bool includeInactive = false)
{
    for (Transform* root : SceneList::Current().Roots())
        if (T* component = root->GetGameObject().GetComponentInChildren<T>(includeInactive))
            return component;
    return nullptr;
}

} // namespace Engine
