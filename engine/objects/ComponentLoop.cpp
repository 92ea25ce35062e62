#include "engine/objects/ComponentLoop.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/ObjectTable.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine
{

namespace
{

const ApplicationState<ComponentLoop> s_loop;
const ApplicationState<std::vector<std::vector<Component*>>> s_spareLists;

template<class... Parameters>
void Call(Component& component, void (Component::*function)(Parameters...), Parameters... arguments)
{
    try
    {
        (component.*function)(arguments...);
    }
    catch (...)
    {
        Console::Current().Exception(std::current_exception(), &component);
    }
}

int OrderOf(const Component* component)
{
    return component->GetType().ExecutionOrder();
}

} // namespace

// The components of one moment, to be called while their objects change. Its storage is used again and again, since
// objects are switched on and off all the time.
class ComponentLoop::ComponentList
{
public:
    ComponentList()
    {
        if (s_spareLists->empty())
            return;
        m_list = std::move(s_spareLists->back());
        s_spareLists->pop_back();
    }
    explicit ComponentList(const GameObject& root) : ComponentList() { AddTree(root); }
    ~ComponentList()
    {
        m_list.clear();
        s_spareLists->push_back(std::move(m_list));
    }
    ComponentList(const ComponentList&) = delete;
    ComponentList& operator=(const ComponentList&) = delete;

    void Add(const GameObject& object)
    {
        m_list.insert(m_list.end(), object.Components().begin(), object.Components().end());
    }
    void AddTree(const GameObject& root)
    {
        root.VisitTree(
            [this](const GameObject& object)
            {
                Add(object);
                return true;
            });
    }

    // Keeps the order of equals. Few have an order of their own, so most stay where they are.
    void SortByExecutionOrder()
    {
        for (auto next = m_list.begin(); next != m_list.end(); ++next)
            std::rotate(std::ranges::upper_bound(m_list.begin(), next, OrderOf(*next), {}, OrderOf), next, next + 1);
    }

    auto begin() const { return m_list.begin(); }
    auto end() const { return m_list.end(); }

private:
    std::vector<Component*> m_list;
};

ComponentLoop& ComponentLoop::Current()
{
    return *s_loop;
}

// ---- Every frame ---------------------------------------------------------------------------------------------------

std::vector<Component*>& ComponentLoop::Running(Component::Hook hook)
{
    return m_running[hook == Component::FixedUpdate ? 0 : hook == Component::Update ? 1 : 2];
}

void ComponentLoop::Run(Component::Hook hook)
{
    StartNew();
    const auto function = hook == Component::FixedUpdate ? &Component::OnFixedUpdate
                          : hook == Component::Update    ? &Component::OnUpdate
                                                         : &Component::OnLateUpdate;
    // Components come and go meanwhile. Those that went are still there to be asked, until the frame ends.
    m_calling = Running(hook);
    for (Component* component : m_calling)
        if (component->m_running)
            Call(*component, function);
}

void ComponentLoop::StartNew()
{
    // One that starts may bring others to life, which start right behind.
    for (std::size_t i = 0; i < m_toStart.size(); ++i)
    {
        Component* component = m_toStart[i];
        if (!component)
            continue;
        component->m_started = true;
        Call(*component, &Component::OnStart);
    }
    m_toStart.clear();
}

void ComponentLoop::Broadcast(const std::function<void(Component&)>& call)
{
    ComponentList components;
    for (Transform* root : SceneList::Current().Roots())
        components.AddTree(root->GetGameObject());
    Broadcast(components, call);
}

void ComponentLoop::Broadcast(const GameObject& object, Below below, const std::function<void(Component&)>& call)
{
    ComponentList components;
    if (below == Below::Yes)
        components.AddTree(object);
    else
        components.Add(object);
    Broadcast(components, call);
}

void ComponentLoop::Broadcast(const ComponentList& components, const std::function<void(Component&)>& call)
{
    for (Component* component : components)
    {
        if (!component->m_running)
            continue;
        try
        {
            call(*component);
        }
        catch (...)
        {
            Console::Current().Exception(std::current_exception(), component);
        }
    }
}

// ---- Coming to life and resting ------------------------------------------------------------------------------------

bool ComponentLoop::ShouldBeActive(const GameObject& object) const
{
    const GameObject* parent = object.Parent();
    return m_wakes && object.m_scene && object.m_activeSelf && !object.m_beingDestroyed &&
           (!parent || parent->m_activeInHierarchy);
}

void ComponentLoop::Refresh(std::span<GameObject* const> roots)
{
    ComponentList components;
    for (GameObject* root : roots)
    {
        if (root->m_activeInHierarchy == ShouldBeActive(*root))
            continue;
        root->VisitTree(
            [this](GameObject& object)
            {
                object.m_activeInHierarchy = ShouldBeActive(object);
                return true;
            });
        components.AddTree(*root);
    }
    components.SortByExecutionOrder();
    for (Component* component : components)
        Refresh(*component);
}

void ComponentLoop::Refresh(Component& component)
{
    if (component.m_beingDestroyed)
        return;
    const bool active = component.m_gameObject->m_activeInHierarchy;
    if (active && !component.m_awake)
        Wake(component);
    // Waking may have changed everything.
    const bool runs = component.IsActiveAndEnabled() && !component.m_beingDestroyed;
    if (runs && !component.m_running)
    {
        SetRunning(component, true);
        Call(component, &Component::OnEnable);
    }
    else if (!runs && component.m_running)
        Disable(component);
}

void ComponentLoop::Wake(Component& component)
{
    component.m_awake = true;
    Call(component, &Component::OnWake);
}

void ComponentLoop::Disable(Component& component)
{
    SetRunning(component, false);
    for (RoutineHandle& routine : std::exchange(component.m_routines, {}))
        routine.Stop();
    Call(component, &Component::OnDisable);
}

void ComponentLoop::SetRunning(Component& component, bool running)
{
    component.m_running = running;
    const unsigned hooks = component.GetType().Hooks();
    if (running && !component.m_started && (hooks & Component::Start))
        m_toStart.push_back(&component);
    if (!running)
        std::ranges::replace(m_toStart, &component, nullptr);

    for (const auto hook : {Component::FixedUpdate, Component::Update, Component::LateUpdate})
    {
        if (!(hooks & hook))
            continue;
        std::vector<Component*>& list = Running(hook);
        if (running)
            list.insert(std::ranges::upper_bound(list, OrderOf(&component), {}, OrderOf), &component);
        else
            list.erase(std::ranges::find(list, &component));
    }
}

void ComponentLoop::NotifyParentChanged(Transform& transform)
{
    for (Component* component : ComponentList(transform.GetGameObject()))
        if (component->m_awake && !component->m_beingDestroyed)
            Call(*component, &Component::OnParentChanged);
}

void ComponentLoop::NotifyChildrenChanged(Transform& transform)
{
    ComponentList components;
    components.Add(transform.GetGameObject());
    for (Component* component : components)
        if (component->m_awake && !component->m_beingDestroyed)
            Call(*component, &Component::OnChildrenChanged);
}

// ---- Going ---------------------------------------------------------------------------------------------------------

void ComponentLoop::DestroyLater(Object& object, float delay)
{
    m_dueDestroys.push_back({&object, Clock::Current().Time() + delay});
}

void ComponentLoop::DestroyDue()
{
    const double now = Clock::Current().Time();
    std::vector<DueDestroy> due;
    std::erase_if(
        m_dueDestroys,
        [&](const DueDestroy& entry)
        {
            if (entry.m_time <= now)
                due.push_back(entry);
            return entry.m_time <= now;
        });
    for (const DueDestroy& entry : due)
        if (Object* object = entry.m_object.Get())
            Destroy(*object);
}

void ComponentLoop::Destroy(Object& object)
{
    // What the object does on its way out may ask for the same again.
    if (object.m_beingDestroyed)
        return;
    if (auto* gameObject = dynamic_cast<GameObject*>(&object))
        return DestroyTree(*gameObject);
    if (dynamic_cast<Transform*>(&object))
        throw std::logic_error("A transform goes only with its scene object");
    if (auto* component = dynamic_cast<Component*>(&object))
        return DestroyComponent(*component);
    object.m_beingDestroyed = true;
    ObjectTable::Current().Remove(object);
}

void ComponentLoop::DestroyTree(GameObject& root)
{
    // Nothing below comes to life again, whatever the components do on their way out. Until all are disabled a part may
    // be taken out and saved, but not the root.
    root.VisitTree(
        [](GameObject& object)
        {
            object.m_beingDestroyed = true;
            object.m_activeInHierarchy = false;
            return true;
        });
    root.m_transform->m_beingDestroyed = true;
    for (Component* component : ComponentList(root))
        if (component->m_running && !component->m_gameObject->m_activeInHierarchy)
            Disable(*component);

    const ComponentList dying(root);
    for (const Component* component : dying)
        component->m_gameObject->m_transform->m_beingDestroyed = true;
    for (Component* component : dying)
    {
        if (std::exchange(component->m_beingDestroyed, true))
            continue; // On its way out already.
        if (component->m_awake)
            Call(*component, &Component::OnDestroy);
        component->EndTasksAndSubscriptions();
    }

    RemoveTree(root);
    for (const Component* component : dying)
        if (Ref<GameObject>(component->m_gameObject))
            RemoveTree(*component->m_gameObject); // It was moved elsewhere too late.
}

void ComponentLoop::RemoveTree(GameObject& root)
{
    Transform* parent = root.GetTransform().Parent();
    root.GetTransform().Unlink();
    if (parent)
        NotifyChildrenChanged(*parent);
    ObjectTable& table = ObjectTable::Current();
    for (Component* component : ComponentList(root))
    {
        if (component == component->m_gameObject->m_transform)
            table.Remove(*component->m_gameObject);
        table.Remove(*component);
    }
}

void ComponentLoop::Spare(GameObject& root)
{
    if (!root.m_beingDestroyed || root.m_transform->m_beingDestroyed)
        return;
    root.m_beingDestroyed = false;
    for (const Transform* child : root.m_transform->Children())
        Spare(child->GetGameObject());
}

void ComponentLoop::DestroyComponent(Component& component)
{
    component.m_beingDestroyed = true;
    if (component.m_running)
        Disable(component);
    if (component.m_awake)
        Call(component, &Component::OnDestroy);
    component.EndTasksAndSubscriptions();
    std::erase(component.m_gameObject->m_components, &component);
    ObjectTable::Current().Remove(component);
}

void Destroy(Object* object)
{
    Destroy(object, 0);
}

void Destroy(Object* object, float delay)
{
    if (object)
        s_loop->DestroyLater(*object, delay);
}

void DestroyImmediate(Object* object)
{
    if (object)
        s_loop->Destroy(*object);
}

} // namespace Engine
