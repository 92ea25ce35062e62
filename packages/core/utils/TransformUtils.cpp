/*
 * Builds paths by climbing from an object to its parents, and destroys or relabels what lies below
 * one.
 */
#include "packages/core/utils/TransformUtils.h"

namespace Core::TransformUtils
{

std::string GetFullPath(const Engine::Transform& target)
{
    // No parent equals null, so the climb ends only at the top.
    return GetFullPathToRoot(target, nullptr);
}

std::string GetFullPathToRoot(const Engine::Transform& target, const Engine::Transform* root)
{
    const Engine::Transform* parent = target.Parent();
    // The root's own name is left out: for C in A/B/C with the root A this gives "B/C".
    return parent && parent != root ? GetFullPathToRoot(*parent, root) + "/" + target.Name() : target.Name();
}

void DestroyChildren(Engine::Transform& t, bool immediate)
{
    // Backwards, so that a child that leaves the list at once doesn't shift those still to come.
    for (std::size_t i = t.Children().size(); i-- > 0;)
    {
        Engine::GameObject* child = &t.Children()[i]->GetGameObject();
        if (immediate)
            Engine::DestroyImmediate(child);
        else
            Engine::Destroy(child);
    }
}

void SetLayerRecusively(Engine::GameObject& obj, int layer)
{
    obj.VisitTree(
        [layer](Engine::GameObject& object)
        {
            object.m_layer = layer;
            return true;
        });
}

} // namespace Core::TransformUtils
