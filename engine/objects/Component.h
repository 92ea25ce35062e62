#pragma once

#include "engine/async/Routine.h"
#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Object.h"
#include "engine/objects/Type.h"

namespace Engine
{

class Transform;

// A running iterator routine of a component. A default one is none.
class RoutineHandle
{
public:
    // Ends the routine before its next step; what it holds goes then.
    void Stop();
    bool IsRunning() const;

private:
    friend class Component;
    struct State;
    std::shared_ptr<State> m_state;
};

// A part of a scene object that gives it behaviour. Derived classes override the functions that they need; an error
// raised in one is written to the console and ends that call only. Its tasks and subscriptions end when it is
// destroyed.
class Component : public Object, public TaskOwner
{
public:
    // Among components, the lower one wakes and is updated first. A class of its own order declares this anew.
    static constexpr int ExecutionOrder = 0;

    const std::string& Name() const override { return m_gameObject->Name(); }
    void SetName(std::string name) override { m_gameObject->SetName(std::move(name)); }

    GameObject& GetGameObject() const { return *m_gameObject; }
    Transform& GetTransform() const { return m_gameObject->GetTransform(); }

    // The component's own switch; it runs while its scene object is active too.
    bool Enabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return m_enabled && m_gameObject->ActiveInHierarchy(); }

    template<class T>
    T* GetComponent() const
    {
        return m_gameObject->GetComponent<T>();
    }

    // Steps a routine now and once a frame from then on, until it ends, is stopped, or the component or its object is
    // switched off or destroyed. Besides nothing and routines it may yield seconds of game time as a float, and a
    // FramePhase (EndOfFrame).
    RoutineHandle StartRoutine(Routine routine) { return StartRoutine(std::make_shared<Routine>(std::move(routine))); }
    RoutineHandle StartRoutine(IteratorPointer routine);

    // Calls the handler whenever the event is raised, as long as the component is there; also while it is switched off.
    template<class... Arguments>
    void Listen(Event<Arguments...>& event, typename Event<Arguments...>::Handler handler)
    {
        m_subscriptions.push_back(std::make_shared<Subscription<Arguments...>>(event, std::move(handler)));
    }

    // Once, when the component first becomes active; before anything else here.
    virtual void OnWake() {}
    virtual void OnEnable() {}
    // Before the first frame in which the component is active.
    virtual void OnStart() {}
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisable() {}
    // Only for a component that woke.
    virtual void OnDestroy() {}

    virtual void OnPause(bool /*paused*/) {}
    virtual void OnFocus(bool /*hasFocus*/) {}
    virtual void OnQuit() {}

    // An ancestor got another parent; a child came, went or moved among its siblings.
    virtual void OnParentChanged() {}
    virtual void OnChildrenChanged() {}

    // An animation has written into the component's fields.
    virtual void OnAnimationApplied() {}

    enum Hook : unsigned
    {
        Start = 1,
        FixedUpdate = 2,
        Update = 4,
        LateUpdate = 8
    };

    // Which of the functions that run often a class has, so that the others cost nothing.
    template<class T>
    static constexpr unsigned OverriddenHooks()
    {
        unsigned hooks = Start | FixedUpdate | Update | LateUpdate;
        using Unchanged = void (Component::*)();
        // One that T keeps to itself can't be named here; then it is there.
        if constexpr (requires { requires std::same_as<decltype(&T::OnStart), Unchanged>; })
            hooks &= ~unsigned(Start);
        if constexpr (requires { requires std::same_as<decltype(&T::OnFixedUpdate), Unchanged>; })
            hooks &= ~unsigned(FixedUpdate);
        if constexpr (requires { requires std::same_as<decltype(&T::OnUpdate), Unchanged>; })
            hooks &= ~unsigned(Update);
        if constexpr (requires { requires std::same_as<decltype(&T::OnLateUpdate), Unchanged>; })
            hooks &= ~unsigned(LateUpdate);
        return hooks;
    }

    static void Describe(TypeBuilder<Component>& type);

private:
    friend class ComponentLoop;
    friend class GameObject;

    void EndTasksAndSubscriptions();

    GameObject* m_gameObject = nullptr;
    bool m_enabled = true;
    bool m_awake = false;
    bool m_running = false; // Between OnEnable and OnDisable.
    bool m_started = false;
    std::vector<RoutineHandle> m_routines;
    std::vector<std::shared_ptr<void>> m_subscriptions;
};

} // namespace Engine
