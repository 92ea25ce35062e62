#include "packages/treeflowmanager/window/ObjectToggleTransitions.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<ObjectToggleTransitionEnter> s_enter;
const Engine::RegisteredType<ObjectToggleTransitionExit> s_exit;

} // namespace

bool ObjectToggleTransition::IsAnimating() const
{
    return m_endTime > Engine::Clock::Current().UnscaledTime();
}

void ObjectToggleTransition::Execute(bool onEnter)
{
    m_endTime = Engine::Clock::Current().UnscaledTime() + double(m_duration);
    if (m_toggleOnStart)
        m_target->SetActive(onEnter);
    else
        m_toggling = StartRoutine(ToggleAtEnd(onEnter));
}

Engine::Routine ObjectToggleTransition::ToggleAtEnd(bool active)
{
    while (IsAnimating())
        co_yield nullptr;
    m_target->SetActive(active);
}

void ObjectToggleTransition::Describe(Engine::TypeBuilder<ObjectToggleTransition>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ObjectToggleTransition::m_duration, &ObjectToggleTransition::m_toggleOnStart,
        &ObjectToggleTransition::m_target>();
}

} // namespace Flow
