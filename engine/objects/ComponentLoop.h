#pragma once

#include "engine/objects/Component.h"

#include <array>
#include <functional>
#include <vector>

namespace Engine
{

// Calls the current application's components: as their objects become active, once a frame, and as they go.
class ComponentLoop
{
public:
    static ComponentLoop& Current();

    // ---- The frame loop's ------------------------------------------------------------------------------------------
    void Run(Component::Hook hook);
    // Before each hook, and once more before the picture: nothing is seen that hasn't started.
    void StartNew();
    void DestroyDue();
    // Every running component, in the order of the scenes.
    void Broadcast(const std::function<void(Component&)>& call);

    // ---- The objects' ----------------------------------------------------------------------------------------------
    // Brings the components of some trees in line with whether their objects are active.
    void Refresh(std::span<GameObject* const> roots);
    void Refresh(Component& component);
    void Destroy(Object& object);
    // Lets a tree live on that was taken out of a dying one before it was its turn.
    static void Spare(GameObject& root);
    static bool IsBeingDestroyed(const Object& object) { return object.m_beingDestroyed; }
    void StopWaking() { m_wakes = false; }
    void DestroyLater(Object& object, float delay);
    enum class Below
    {
        No,
        Yes
    };
    // The running components of one object, or of its whole tree.
    void Broadcast(const GameObject& object, Below below, const std::function<void(Component&)>& call);
    void NotifyParentChanged(Transform& transform);
    void NotifyChildrenChanged(Transform& transform);

private:
    struct DueDestroy
    {
        Ref<Object> m_object;
        double m_time;
    };

    class ComponentList;

    static void Broadcast(const ComponentList& components, const std::function<void(Component&)>& call);
    bool ShouldBeActive(const GameObject& object) const;
    void Wake(Component& component);
    void Disable(Component& component);
    void SetRunning(Component& component, bool running);
    void DestroyTree(GameObject& root);
    void RemoveTree(GameObject& root);
    void DestroyComponent(Component& component);

    std::vector<Component*>& Running(Component::Hook hook);

    std::array<std::vector<Component*>, 3> m_running; // By hook, in execution order.
    std::vector<Component*> m_toStart;                // Holes where one went before its start.
    std::vector<Component*> m_calling;                // Reused in every phase.
    std::vector<DueDestroy> m_dueDestroys;
    bool m_wakes = true;
};

} // namespace Engine
