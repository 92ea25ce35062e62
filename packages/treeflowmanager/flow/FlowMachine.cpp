#include "packages/treeflowmanager/flow/FlowMachine.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<FlowMachine> s_machine;

bool IsDynamic(const FlowState& state)
{
    return dynamic_cast<const FlowDynamicState*>(&state) != nullptr;
}

} // namespace

std::vector<FlowState*> FlowMachine::Trees() const
{
    std::vector<FlowState*> trees;
    for (const Engine::Transform* child : GetTransform().Children())
        if (auto* state = child->GetComponent<FlowState>())
            trees.push_back(state);
    std::ranges::stable_partition(trees, [](const FlowState* tree) { return !IsDynamic(*tree); });
    return trees;
}

FlowState* FlowMachine::RootState() const
{
    const std::vector<FlowState*> trees = Trees();
    return trees.empty() || IsDynamic(*trees.front()) ? nullptr : trees.front();
}

void FlowMachine::OnInit() const
{
    for (FlowState* tree : Trees())
        tree->WalkDepthFirst(
            [](FlowState& state, int)
            {
                state.OnInit();
                return true;
            });
}

FlowState* FlowMachine::FindState(std::string_view name) const
{
    for (FlowState* tree : Trees())
        if (FlowState* found = tree->FindState(name))
            return found;
    return nullptr;
}

bool FlowMachine::IsStateOwner(const FlowState& state) const
{
    return std::ranges::any_of(Trees(), [&state](const FlowState* tree) { return state.IsTargetOrDescendant(*tree); });
}

FlowMachine::FoundTrigger FlowMachine::FindTrigger(std::string_view name, FlowState* origin)
{
    for (FlowState* state = origin; state; state = state->Parent())
        if (const FlowTrigger* trigger = state->GetTrigger(name))
            return {trigger, state};
    return {};
}

bool FlowMachine::ListStateTraversal(
    FlowState* origin, FlowState& target, std::vector<FlowState*>& popList, std::vector<FlowState*>& pushList)
{
    if (IsDynamic(target.Root()))
        origin = nullptr;
    while (origin && !target.IsTargetOrDescendant(*origin))
    {
        popList.push_back(origin);
        origin = origin->Parent();
        if (!origin)
            return false;
    }
    for (FlowState* state = &target; state && state != origin; state = state->Parent())
        pushList.push_back(state);
    return true;
}

void FlowMachine::SceneKeyValuePair::Visit(Engine::Archive& archive)
{
    archive.Require("Name", m_name);
    archive.Require("ScenePath", m_scenePath);
}

void FlowMachine::Describe(Engine::TypeBuilder<FlowMachine>& type)
{
    type.Base<Engine::Component>();
    type.Field<&FlowMachine::m_loadingScenes>("LoadingSceneKVP");
}

} // namespace Flow
