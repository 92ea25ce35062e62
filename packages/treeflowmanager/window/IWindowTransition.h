#pragma once

#include "engine/objects/Component.h"

#include <vector>

namespace Flow
{

enum class TransitionType : int
{
    Enter = 1,
    Exit = 2,
    Both = 3
};

// A component that makes its window, or a part of that, come or go.
class IWindowTransition
{
public:
    virtual ~IWindowTransition() = default;

    virtual TransitionType SupportedTransitionType() const = 0;
    virtual bool IsAnimating() const = 0;
    virtual void Execute(bool onEnter) = 0;
    virtual void Skip() = 0; // To the end, at once.
    virtual void Init() = 0; // To the start, before the window shows.
};

// The transitions of a window for one direction, parents before children.
class WindowTransitions
{
public:
    // Those on an object and below it. What belongs to another window within is left to that one.
    void Collect(const Engine::GameObject& object, TransitionType type, bool leavesOutWindows);

    bool Empty() const { return m_transitions.empty(); }
    bool IsAnimating() const;
    void Execute(bool onEnter);
    void Skip();
    void Init();

private:
    struct Transition
    {
        Engine::Ref<Engine::Component> m_component;
        IWindowTransition* m_transition;
    };
    template<class F>
    void ForEach(F action);

    std::vector<Transition> m_transitions;
};

} // namespace Flow
