#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/objects/Component.h"
#include "packages/core/utils/PlatformUtility.h"
#include "packages/treeflowmanager/flow/FlowTrigger.h"

#include <functional>
#include <string_view>
#include <vector>

namespace Flow
{

class FlowContext;
class FlowDynamicState;
class FlowStateBehaviour;

// A node of the tree of screens. The tree is one of scene objects, in a template: a state stands on an object of its
// name, below its parent, with its behaviour beside it:
//
//     {"name": "Store", "components": [
//         {"type": "Flow::FlowState", "m_triggers": [{"m_name": "Back", "m_targetState": "MainMenu"}]},
//         {"type": "Flow::SceneStateBehaviour", "m_targetScene": ...}]}
//
// What happens on the way from state to state is the behaviour's; a state without one only groups others.
class FlowState : public Engine::Component
{
public:
    Core::PlatformUtility::Platform m_platformTarget = Core::PlatformUtility::Platform::Everything;
    std::vector<FlowTrigger> m_triggers; // The first one of a name counts.

    FlowStateBehaviour* Behaviour() const;

    // None for the root, and for the root of a tree that is attached nowhere.
    virtual FlowState* Parent() const;
    std::vector<FlowState*> ChildStates() const;
    FlowState& Root();
    // Where a transition to this state really goes; a history state may have none.
    virtual FlowState* DestinationState() { return this; }
    // The nearest one of this and the states above it.
    FlowDynamicState* ParentDynamicState();
    // Whether this lies at or below that state.
    bool IsTargetOrDescendant(const FlowState& state) const;
    // Those on which this and all above it exist.
    Core::PlatformUtility::Platform PlatformTarget() const;

    // At or below this, depth first, without branches of other platforms.
    FlowState* FindState(std::string_view name);
    const FlowTrigger* GetTrigger(std::string_view name) const;

    // Parents first, until the walker answers false; then so does this.
    bool WalkDepthFirst(const std::function<bool(FlowState&, int depth)>& walker, int startDepth = 0);
    // The same way backwards: the last one first, and parents after their children.
    bool WalkDepthFirstReverse(const std::function<bool(FlowState&, int depth)>& walker, int startDepth = 0);

    // The behaviour of the nearest state above that has one of the kind, within the tree as it was written.
    template<class T>
    T* GetBehaviourInParent() const
    {
        for (const FlowState* state = WrittenParent(); state; state = state->WrittenParent())
            if (T* behaviour = state->GetComponent<T>())
                return behaviour;
        return nullptr;
    }

    // ---- The flow manager's ----------------------------------------------------------------------------------------

    void OnInit();
    virtual Engine::Task<> OnPush(FlowContext& context);
    virtual Engine::Task<> OnEnter(FlowContext& context);
    Engine::Task<> OnExit(FlowContext& context);
    virtual Engine::Task<> OnPop(FlowContext& context);
    Engine::Task<> OnTriggerToSelf(FlowContext& context);
    void OnFlowComplete(FlowContext& context);

    float LoadingProgress() const;
    float UnloadingProgress() const;
    int TrackProgress(bool loading) const;

    static void Describe(Engine::TypeBuilder<FlowState>& type);

private:
    FlowState* WrittenParent() const;
    Engine::Task<>
    Forward(std::string_view step, Engine::Task<> (FlowStateBehaviour::*operation)(FlowContext&), FlowContext& context);
};

// The root of a tree that opens on top of whatever is showing, such as a popup. It is attached below the state that is
// current when it is pushed, until it is popped.
class FlowDynamicState : public FlowState
{
public:
    FlowState* Parent() const override { return m_dynamicParent.Get(); }

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnPop(FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<FlowDynamicState>& type);

private:
    Engine::Ref<FlowState> m_dynamicParent;
};

// Leads back to where the player was last below it, with the data that opened that state.
class FlowHistoryState : public FlowState
{
public:
    FlowState* DestinationState() override { return m_previousState.Get(); }

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnEnter(FlowContext& context) override;
    Engine::Task<> OnPop(FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<FlowHistoryState>& type);

private:
    void Record(const FlowContext& context);

    Engine::Ref<FlowState> m_previousState;
    UserData m_userData;
    Engine::HandlerId m_recording;
};

} // namespace Flow
