#include "packages/treeflowmanager/behaviours/PhaseStateBehaviour.h"

#include "engine/objects/Values.h"
#include "packages/treeflowmanager/flow/FlowState.h"
#include "packages/treeflowmanager/flow/Try.h"

#include <ranges>

namespace Flow
{

namespace
{

const Engine::RegisteredType<PhaseStateBehaviour> s_phase;

} // namespace

std::vector<IPhaseStateLoadableBehavior*> PhaseStateBehaviour::Loadable() const
{
    std::vector<IPhaseStateLoadableBehavior*> loadable;
    for (const Engine::Ref<FlowState>& state : m_loadableStates)
        if (state && Core::PlatformUtility::IsValidForActivePlatform(state->PlatformTarget()))
            if (auto* behaviour = dynamic_cast<IPhaseStateLoadableBehavior*>(state->Behaviour()))
                loadable.push_back(behaviour);
    return loadable;
}

float PhaseStateBehaviour::Mean(float (IPhaseStateLoadableBehavior::*progress)() const) const
{
    const std::vector<IPhaseStateLoadableBehavior*> loadable = Loadable();
    float sum = 0;
    for (const IPhaseStateLoadableBehavior* behaviour : loadable)
        sum += (behaviour->*progress)();
    return loadable.empty() ? 0 : sum / float(loadable.size());
}

float PhaseStateBehaviour::LoadingProgress() const
{
    return Mean(&IPhaseStateLoadableBehavior::LoadingProgress);
}

float PhaseStateBehaviour::UnloadingProgress() const
{
    return Mean(&IPhaseStateLoadableBehavior::UnloadingProgress);
}

Engine::Task<> PhaseStateBehaviour::OnPush(FlowContext& context)
{
    if (!m_loaded.empty())
        co_return;
    const std::vector<IPhaseStateLoadableBehavior*> loadable = Loadable();
    for (IPhaseStateLoadableBehavior* behaviour : loadable)
    {
        co_await behaviour->Load(context);
        m_loaded.push_back(behaviour); // So that after a failure only what was loaded is unloaded.
    }
}

Engine::Task<> PhaseStateBehaviour::OnPop(FlowContext&)
{
    const std::vector<IPhaseStateLoadableBehavior*> loaded = std::exchange(m_loaded, {});
    std::exception_ptr firstError;
    for (IPhaseStateLoadableBehavior* behaviour : loaded | std::views::reverse)
    {
        const std::exception_ptr error = co_await Try([behaviour] { return behaviour->Unload(); });
        if (!firstError)
            firstError = error;
    }
    RethrowIf(firstError);
}

void PhaseStateBehaviour::Describe(Engine::TypeBuilder<PhaseStateBehaviour>& type)
{
    type.Base<FlowStateBehaviour>();
    type.Fields<&PhaseStateBehaviour::m_loadableStates>();
}

} // namespace Flow
