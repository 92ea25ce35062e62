/*
 * Builds scene objects and keeps their tree, scene and component list in step with the component
 * loop. Creation is detached first: the object enters the object table, gets its transform and
 * only then is linked into a scene or below a parent. Changes of place, active state or components
 * end in a refresh, which is where components wake or stop.
 */
#include "engine/objects/GameObject.h"

#include "engine/objects/ComponentLoop.h"
#include "engine/objects/ObjectTable.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"

namespace Engine
{

GameObject& GameObject::Create(std::string name, Transform* parent)
{
    GameObject& object = CreateDetached(std::move(name));
    if (parent)
        object.Place(*parent);
    else
        object.Place(SceneList::Current().Active());
    return object;
}

GameObject& GameObject::CreateDetached(std::string name)
{
    return CreateDetached(std::move(name), Type::Of<Transform>());
}

GameObject& GameObject::CreateDetached(std::string name, const Type& transformType)
{
    GameObject& object = ObjectTable::Current().Add(std::make_unique<GameObject>(), Type::Of<GameObject>());
    object.SetName(std::move(name));
    // The transform type must derive from Transform, since the cast gives null for another
    // component type and the members here use m_transform unchecked.
    object.m_transform = dynamic_cast<Transform*>(&object.AddComponent(transformType));
    return object;
}

void GameObject::Place(Scene& scene)
{
    GameObject* root = this;
    Place(std::span(&root, 1), scene);
}

void GameObject::Place(std::span<GameObject* const> roots, Scene& scene)
{
    // All roots are linked before the single refresh, as refreshing one by one would wake the
    // first tree before the second is in the scene.
    for (GameObject* root : roots)
        root->m_transform->Link(nullptr, &scene);
    ComponentLoop::Current().Refresh(roots);
    for (GameObject* root : roots)
        ComponentLoop::Current().NotifyParentChanged(*root->m_transform);
}

void GameObject::Place(Transform& parent)
{
    // Read before Link replaces it, because TellOfMove needs the parent that was left.
    Transform* oldParent = m_transform->Parent();
    m_transform->Link(&parent, parent.GetGameObject().GetScene());
    m_transform->TellOfMove(oldParent);
}

GameObject* GameObject::Parent() const
{
    const Transform* parent = m_transform->Parent();
    return parent ? &parent->GetGameObject() : nullptr;
}

void GameObject::SetActive(bool active)
{
    if (m_activeSelf == active)
        return;
    m_activeSelf = active;
    GameObject* object = this;
    ComponentLoop::Current().Refresh(std::span(&object, 1));
}

Component& GameObject::AddComponent(const Type& type)
{
    if (type.IsAbstract() || !type.IsA(Type::Of<Component>()))
        throw std::invalid_argument("Not a component that can be added: " + std::string(type.Name()));
    // m_transform is still null while CreateDetached adds the first transform, so only a second
    // one is refused.
    if (m_transform && type.IsA(Type::Of<Transform>()))
        throw std::invalid_argument("A scene object has one transform: " + Name());

    std::unique_ptr<Object> made = type.Create();
    auto& component = dynamic_cast<Component&>(ObjectTable::Current().Add(std::move(made), type));
    // The owner and the list entry must be set before Refresh, which may wake the component.
    component.m_gameObject = this;
    m_components.push_back(&component);
    ComponentLoop::Current().Refresh(component);
    return component;
}

bool GameObject::VisitTree(const std::function<bool(GameObject&)>& visitor) const
{
    if (!visitor(const_cast<GameObject&>(*this)))
        return false;
    // A false from any depth ends the whole walk: with children B and C, a false at B means C is
    // never visited.
    for (const Transform* child : m_transform->Children())
        if (!child->GetGameObject().VisitTree(visitor))
            return false;
    return true;
}

} // namespace Engine
