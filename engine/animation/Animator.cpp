#include "engine/animation/Animator.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine
{

namespace
{
const RegisteredType<AnimatorController> s_controller;
const RegisteredType<Animator> s_animator;
} // namespace

void AnimatorController::Condition::Visit(Archive& archive)
{
    archive.Field("parameter", m_parameter);
    archive.Field("mode", m_mode);
    archive.Field("value", m_value);
}

void AnimatorController::Transition::Visit(Archive& archive)
{
    archive.Field("to", m_to);
    archive.Field("conditions", m_conditions);
    archive.Field("exitTime", m_exitTime);
}

void AnimatorController::State::Visit(Archive& archive)
{
    archive.Field("name", m_name);
    archive.Field("clip", m_clip);
    archive.Field("speed", m_speed);
    archive.Field("transitions", m_transitions);
}

void AnimatorController::Describe(TypeBuilder<AnimatorController>& type)
{
    type.Base<Asset>();
    type.Fields<&AnimatorController::m_states, &AnimatorController::m_fromAnyState, &AnimatorController::m_triggers>();
}

void Animator::Describe(TypeBuilder<Animator>& type)
{
    type.Base<Component>();
    type.Fields<&Animator::m_controller, &Animator::m_speed>();
    type.Method<&Animator::SetTrigger>("SetTrigger");
}

// ---- Parameters ----------------------------------------------------------------------------------------------------

void Animator::SetFloat(std::string_view name, float value)
{
    const auto known = std::ranges::find(m_parameters, name, &std::pair<std::string, float>::first);
    if (known != m_parameters.end())
        known->second = value;
    else
        m_parameters.emplace_back(name, value);
}

float Animator::GetFloat(std::string_view name) const
{
    const auto known = std::ranges::find(m_parameters, name, &std::pair<std::string, float>::first);
    return known != m_parameters.end() ? known->second : 0;
}

bool Animator::Holds(const AnimatorController::Condition& condition) const
{
    const float value = GetFloat(condition.m_parameter);
    switch (condition.m_mode)
    {
    case AnimatorController::Mode::If:
        return value != 0;
    case AnimatorController::Mode::IfNot:
        return value == 0;
    case AnimatorController::Mode::Greater:
        return value > condition.m_value;
    case AnimatorController::Mode::Less:
        return value < condition.m_value;
    case AnimatorController::Mode::Equals:
        return value == condition.m_value;
    default:
        return value != condition.m_value;
    }
}

// ---- States --------------------------------------------------------------------------------------------------------

void Animator::OnEnable()
{
    m_state = nullptr;
    if (m_controller && !m_controller->m_states.empty())
        Enter(m_controller->m_states.front().m_name);
}

void Animator::Enter(std::string_view state)
{
    const auto found = std::ranges::find(m_controller->m_states, state, &AnimatorController::State::m_name);
    if (found == m_controller->m_states.end())
        throw std::logic_error(m_controller->Name() + " has no state " + std::string(state));
    m_state = &*found;
    m_player.Start(GetGameObject(), m_state->m_clip.Get());
}

bool Animator::TakeTransition(const std::vector<AnimatorController::Transition>& transitions)
{
    for (const AnimatorController::Transition& transition : transitions)
    {
        if (m_player.NormalisedTime() < transition.m_exitTime ||
            !std::ranges::all_of(transition.m_conditions, [this](const auto& condition) { return Holds(condition); }))
            continue;
        for (const AnimatorController::Condition& condition : transition.m_conditions)
            if (std::ranges::find(m_controller->m_triggers, condition.m_parameter) != m_controller->m_triggers.end())
                SetFloat(condition.m_parameter, 0);
        Enter(transition.m_to);
        return true;
    }
    return false;
}

void Animator::OnLateUpdate()
{
    if (!m_controller || !m_state)
        return;
    // Several in one frame, when their conditions hold, but never round and round.
    for (std::size_t i = 0; i < m_controller->m_states.size(); ++i)
        if (!TakeTransition(m_controller->m_fromAnyState) && !TakeTransition(m_state->m_transitions))
            break;
    m_player.Advance(Clock::Current().DeltaTime() * m_speed * m_state->m_speed);
}

} // namespace Engine
