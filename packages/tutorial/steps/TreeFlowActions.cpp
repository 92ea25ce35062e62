#include "packages/tutorial/steps/TreeFlowActions.h"

#include "engine/objects/Values.h"
#include "packages/tutorial/manager/TutorialManager.h"

namespace Tutorial
{

namespace
{

const Engine::RegisteredType<TreeFlowCondition> s_condition;
const Engine::RegisteredType<WaitForTreeFlowTransitionStateAction> s_waitForState;
const Engine::RegisteredType<TreeFlowTriggerAction> s_trigger;
const Engine::RegisteredType<WaitForTreeFlowTriggerAction> s_waitForTrigger;
const Engine::RegisteredType<OverrideTreeFlowTriggerAction> s_override;

} // namespace

bool IsMet(TreeFlowConditionType type, const Flow::FlowManager& flow)
{
    using State = Flow::FlowManager::TransitionState;
    const State state = flow.CurrentTransitionState();
    switch (type)
    {
    case TreeFlowConditionType::ScreenLoaded:
        return state == State::Idle || state == State::HidingLoading;
    case TreeFlowConditionType::ScreenVisible:
        return state == State::Idle;
    case TreeFlowConditionType::LoadingStarted:
        return state != State::ShowingLoading;
    }
    return false;
}

bool TreeFlowCondition::IsConditionMet(const TutorialManager& manager) const
{
    const Flow::FlowState* active = manager.Flow().ActiveState();
    return active && active->Name() == m_flowState && IsMet(m_type, manager.Flow());
}

Engine::Routine WaitForTreeFlowTransitionStateAction::PerformRoutine(TutorialManager& manager)
{
    while (!IsMet(m_type, manager.Flow()))
        co_yield nullptr;
}

Engine::Routine TreeFlowTriggerAction::PerformRoutine(TutorialManager& manager)
{
    manager.Flow().Trigger(m_flowTrigger);
    return WaitForTreeFlowTransitionStateAction::PerformRoutine(manager);
}

// ---- The player's triggers -----------------------------------------------------------------------------------------

void WaitForTreeFlowTriggerAction::Perform(TutorialManager& manager)
{
    m_flow = &manager.Flow();
    m_triggerSearch = m_flow->AddTriggerSearch(
        [this](std::string_view trigger, const Flow::FlowState* origin, Flow::FlowContext&)
        {
            if (origin && origin->Name() == m_fromState && (m_trigger.empty() || trigger == m_trigger))
                Finished();
            return std::optional<Flow::FlowTriggerOverride>();
        });
}

void WaitForTreeFlowTriggerAction::TidyUp()
{
    if (m_flow)
        m_flow->RemoveTriggerSearch(m_triggerSearch);
}

Engine::Routine OverrideTreeFlowTriggerAction::PerformRoutine(TutorialManager& manager)
{
    m_finished = false;
    m_flow = &manager.Flow();
    m_triggerSearch =
        m_flow->AddTriggerSearch(std::bind_front(&OverrideTreeFlowTriggerAction::TriggerSearchMethod, this));
    while (!m_finished)
        co_yield nullptr;
}

std::optional<Flow::FlowTriggerOverride> OverrideTreeFlowTriggerAction::TriggerSearchMethod(
    std::string_view trigger, const Flow::FlowState* origin, Flow::FlowContext& context)
{
    for (const Trigger& known : m_triggers)
    {
        if (!origin || origin->Name() != known.m_fromState || known.m_overrideTrigger.m_trigger->m_name != trigger)
            continue;
        m_finished = true;
        if (Flow::UserData data = GetContext())
            context.SetUserData(std::move(data));
        return known.m_overrideTrigger;
    }
    return std::nullopt;
}

void OverrideTreeFlowTriggerAction::TidyUp()
{
    ACoroutineAction::TidyUp();
    if (m_flow)
        m_flow->RemoveTriggerSearch(m_triggerSearch);
}

void OverrideTreeFlowTriggerAction::Trigger::Visit(Engine::Archive& archive)
{
    archive.Field("m_fromState", m_fromState);
    archive.Field("m_trigger", *m_overrideTrigger.m_trigger);
    archive.Field("m_showLoadingScreen", m_overrideTrigger.m_showLoadingScreen);
    archive.Field("m_loadingScreen", m_overrideTrigger.m_loadingScreen);
}

void TreeFlowCondition::Describe(Engine::TypeBuilder<TreeFlowCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Fields<&TreeFlowCondition::m_flowState, &TreeFlowCondition::m_type>();
}

void WaitForTreeFlowTransitionStateAction::Describe(Engine::TypeBuilder<WaitForTreeFlowTransitionStateAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&WaitForTreeFlowTransitionStateAction::m_type>();
}

void TreeFlowTriggerAction::Describe(Engine::TypeBuilder<TreeFlowTriggerAction>& type)
{
    type.Base<WaitForTreeFlowTransitionStateAction>();
    type.Fields<&TreeFlowTriggerAction::m_flowTrigger>();
}

void WaitForTreeFlowTriggerAction::Describe(Engine::TypeBuilder<WaitForTreeFlowTriggerAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&WaitForTreeFlowTriggerAction::m_fromState, &WaitForTreeFlowTriggerAction::m_trigger>();
}

void OverrideTreeFlowTriggerAction::Describe(Engine::TypeBuilder<OverrideTreeFlowTriggerAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&OverrideTreeFlowTriggerAction::m_triggers>();
}

} // namespace Tutorial
