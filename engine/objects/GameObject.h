#pragma once

#include "engine/objects/Object.h"
#include "engine/objects/Type.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Engine
{

class Component;
class Scene;
class Transform;

enum class HideFlags
{
    None = 0,
    Hidden = 1,
    NeverSaved = 2
};

// A thing in a scene: a name, a place among others (its transform) and components. It is active when it and all its
// ancestors are switched on; only then its components run.
class GameObject : public Object
{
public:
    // At the root of the active scene, or below a parent.
    static GameObject& Create(std::string name, Transform* parent = nullptr);
    // In no scene: a template, or the start of a tree whose components shall wake together, when Place puts it there.
    static GameObject& CreateDetached(std::string name);
    static GameObject& CreateDetached(std::string name, const Type& transformType);
    void Place(Scene& scene);
    void Place(Transform& parent);
    // Places roots so that the components of all of them wake in execution order.
    static void Place(std::span<GameObject* const> roots, Scene& scene);

    Transform& GetTransform() const { return *m_transform; }
    GameObject* Parent() const;
    // None for a template, which takes no part in the game and serves to be copied.
    Scene* GetScene() const { return m_scene; }

    bool ActiveSelf() const { return m_activeSelf; }
    bool ActiveInHierarchy() const { return m_activeInHierarchy; }
    void SetActive(bool active);

    // The component wakes inside the call when the object is active.
    template<std::derived_from<Component> T>
    T& AddComponent()
    {
        return static_cast<T&>(AddComponent(Type::Of<T>()));
    }
    Component& AddComponent(const Type& type);

    std::span<Component* const> Components() const { return m_components; }

    // The first component, in the order of adding, of a class or interface; none when there is none.
    template<class T>
    T* GetComponent() const
    {
        return FirstOf<T>(*this);
    }

    // The same on this object, else on the nearest ancestor that has one.
    template<class T>
    T* GetComponentInParent(bool includeInactive = false) const
    {
        for (const GameObject* object = this; object; object = object->Parent())
            if (includeInactive || object->ActiveInHierarchy())
                if (T* found = FirstOf<T>(*object))
                    return found;
        return nullptr;
    }

    // This object's and its descendants', depth first.
    template<class T>
    T* GetComponentInChildren(bool includeInactive = false) const
    {
        T* found = nullptr;
        VisitTree([&](const GameObject& object)
                  { return (!includeInactive && !object.ActiveInHierarchy()) || !(found = FirstOf<T>(object)); });
        return found;
    }
    template<class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const
    {
        std::vector<T*> found;
        VisitTree(
            [&](const GameObject& object)
            {
                if (includeInactive || object.ActiveInHierarchy())
                    for (Component* component : object.m_components)
                        if (T* match = dynamic_cast<T*>(component))
                            found.push_back(match);
                return true;
            });
        return found;
    }

    // Visits this object and its descendants, depth first, until the visitor answers false.
    bool VisitTree(const std::function<bool(GameObject&)>& visitor) const;

    int m_layer = 0;
    HideFlags m_hideFlags = HideFlags::None;

    static void Describe(TypeBuilder<GameObject>& type)
    {
        type.Base<Object>();
        type.Method<&GameObject::SetActive>("SetActive");
    }

private:
    friend class ComponentLoop;
    friend class Scene;
    friend class Transform;

    template<class T>
    static T* FirstOf(const GameObject& object)
    {
        for (Component* component : object.m_components)
            if (T* match = dynamic_cast<T*>(component))
                return match;
        return nullptr;
    }

    Transform* m_transform = nullptr;
    Scene* m_scene = nullptr; // Every object of a tree has its root's.
    bool m_activeSelf = true;
    bool m_activeInHierarchy = false;
    std::vector<Component*> m_components; // The transform first.
};

} // namespace Engine
