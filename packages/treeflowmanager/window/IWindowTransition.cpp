#include "packages/treeflowmanager/window/IWindowTransition.h"

#include "engine/objects/Transform.h"
#include "packages/treeflowmanager/window/Window.h"

namespace Flow
{

void WindowTransitions::Collect(const Engine::GameObject& object, TransitionType type, bool leavesOutWindows)
{
    for (Engine::Component* component : object.Components())
        if (auto* transition = dynamic_cast<IWindowTransition*>(component))
            if (int(transition->SupportedTransitionType()) & int(type))
                m_transitions.push_back({component, transition});
    for (const Engine::Transform* child : object.GetTransform().Children())
        if (!leavesOutWindows || !child->GetComponent<Window>())
            Collect(child->GetGameObject(), type, leavesOutWindows);
}

template<class F>
void WindowTransitions::ForEach(F action)
{
    for (const Transition& transition : m_transitions)
        if (transition.m_component)
            action(*transition.m_transition);
}

bool WindowTransitions::IsAnimating() const
{
    return std::ranges::any_of(
        m_transitions,
        [](const Transition& transition) { return transition.m_component && transition.m_transition->IsAnimating(); });
}

void WindowTransitions::Execute(bool onEnter)
{
    ForEach([onEnter](IWindowTransition& transition) { transition.Execute(onEnter); });
}

void WindowTransitions::Skip()
{
    ForEach([](IWindowTransition& transition) { transition.Skip(); });
}

void WindowTransitions::Init()
{
    ForEach([](IWindowTransition& transition) { transition.Init(); });
}

} // namespace Flow
