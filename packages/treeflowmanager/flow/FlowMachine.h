#pragma once

#include "packages/treeflowmanager/flow/FlowState.h"
#include "packages/treeflowmanager/flow/SceneField.h"

#include <string>
#include <string_view>
#include <vector>

namespace Flow
{

// All the states of a game. They are the children of its object, in a template: the tree of screens, which is the first
// one, and any number of dynamic trees.
class FlowMachine : public Engine::Component
{
public:
    struct SceneKeyValuePair
    {
        std::string m_name;
        PlatformSceneField m_scenePath;

        void Visit(Engine::Archive& archive);
    };
    std::vector<SceneKeyValuePair> m_loadingScenes; // The first one is for whoever names none.

    FlowState* RootState() const;

    // Once, before anything else.
    void OnInit() const;

    // In the tree of screens, then in the others. States of other platforms don't count.
    FlowState* FindState(std::string_view name) const;
    // Whether the state is one of these.
    bool IsStateOwner(const FlowState& state) const;

    // The trigger as a state sees it: its own, or that of the nearest state above, whatever is attached where.
    struct FoundTrigger
    {
        const FlowTrigger* m_trigger = nullptr; // None when there is no such trigger.
        FlowState* m_owner = nullptr;
    };
    static FoundTrigger FindTrigger(std::string_view name, FlowState* origin);

    // Appends the states to leave, the deepest one first, and those to come to, the target first. What origin and
    // target have in common stays. Nothing is left for a dynamic tree that is attached nowhere. False when no way
    // leads there.
    static bool ListStateTraversal(
        FlowState* origin, FlowState& target, std::vector<FlowState*>& popList, std::vector<FlowState*>& pushList);

    static void Describe(Engine::TypeBuilder<FlowMachine>& type);

private:
    std::vector<FlowState*> Trees() const;
};

} // namespace Flow
