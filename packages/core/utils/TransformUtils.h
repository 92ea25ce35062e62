#pragma once

#include "engine/objects/Transform.h"

#include <string>

// Whole trees of scene objects at once.
namespace Core::TransformUtils
{

// The names from the top down to the target: "Canvas/Panel/Button".
std::string GetFullPath(const Engine::Transform& target);
// The same from below the root on; the whole path when the root isn't above the target.
std::string GetFullPathToRoot(const Engine::Transform& target, const Engine::Transform* root);

// From the last to the first, now or at the end of the frame.
void DestroyChildren(Engine::Transform& t, bool immediate);
void SetLayerRecusively(Engine::GameObject& obj, int layer);

// Switches the scene objects of a list of components or scene objects on or off; what is gone is passed over.
template<class List>
void SetActive(const List& list, bool active)
{
    for (const auto& item : list)
    {
        if (!item)
            continue;
        if constexpr (requires { item->SetActive(active); })
            item->SetActive(active);
        else
            item->GetGameObject().SetActive(active);
    }
}

} // namespace Core::TransformUtils
