#pragma once

#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"

#include <vector>

namespace Flow
{

// Loads what other states need, so that they open at once while this one is pushed.
class PhaseStateBehaviour : public FlowStateBehaviour
{
public:
    std::vector<Engine::Ref<FlowState>> m_loadableStates;

    float LoadingProgress() const override;
    float UnloadingProgress() const override;
    int TrackProgress(bool /*loading*/) const override { return Loadable().size() > 1; }

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnPop(FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<PhaseStateBehaviour>& type);

private:
    // Without those of other platforms.
    std::vector<IPhaseStateLoadableBehavior*> Loadable() const;
    float Mean(float (IPhaseStateLoadableBehavior::*progress)() const) const;

    std::vector<IPhaseStateLoadableBehavior*> m_loaded;
};

} // namespace Flow
