#pragma once

#include "packages/core/singletons/Singleton.h"
#include "packages/treeflowmanager/flow/FlowContext.h"
#include "packages/treeflowmanager/flow/FlowMachine.h"
#include "packages/treeflowmanager/flow/LoadingScene.h"

#include <deque>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Flow
{

// Raised by a state while it is pushed or entered, to go where another trigger leads instead.
class InterruptFlowException : public std::runtime_error
{
public:
    explicit InterruptFlowException(std::string trigger, UserData context = {})
        : std::runtime_error("The flow goes on to " + trigger),
          m_trigger(std::move(trigger)),
          m_context(std::move(context))
    {
    }

    std::string m_trigger;
    UserData m_context;
};

// Moves the game between its screens. One state is active; a trigger leads from there to another one:
//
//     flow.Trigger("Store");                                 // From a button. Refused while a transition runs.
//     flow.ReliableTriggerWithContext("RewardPopup", reward); // From anywhere: waits for its turn.
//     flow.ReliableTrigger("Back");
//
// A transition exits the active state, pops states up to the one that owns the trigger, pushes those down to the
// target, and enters that. It takes a frame at least. When a state fails, the error is reported and the flow goes back
// to where it was, to what a popup was to lie over, or at last to the initial state.
class FlowManager : public Core::Singleton<FlowManager>
{
public:
    static constexpr int ExecutionOrder = -31997;

    enum class TransitionState
    {
        Idle,
        ShowingLoading,
        ExitingState,
        SelfTransition,
        PopingStates,
        PushingStates,
        EnteringState,
        HidingLoading
    };

    // ---- Settings, before it wakes ---------------------------------------------------------------------------------

    Engine::Ref<FlowMachine> m_flowMachine;
    std::string m_bootLoadingScreen; // Empty: the first one there is.
    std::string m_restartLoadingScreen;
    struct PlatformStatePair
    {
        Core::PlatformUtility::Platform m_platformFlag = Core::PlatformUtility::Platform::Everything;
        std::string m_state;

        void Visit(Engine::Archive& archive);
    };
    std::vector<PlatformStatePair> m_initialState; // The first one that fits the platform.

    // ---- Triggers --------------------------------------------------------------------------------------------------
    // An empty name of a loading screen means the first one there is.

    // False when a transition runs or the trigger leads nowhere. The data waits as it is.
    bool Trigger(std::string_view name, bool showLoadingScreen = false, std::string_view loadingScreen = {});
    bool TriggerWithContext(
        std::string_view name, UserData contextData, bool showLoadingScreen = false,
        std::string_view loadingScreen = {});

    // At once, or after the transition that runs and those that wait before it.
    void ReliableTrigger(TriggerCommand command);
    void ReliableTrigger(std::string trigger) { ReliableTrigger(TriggerCommand(std::move(trigger))); }
    void ReliableTriggerWithContext(std::string trigger, UserData context)
    {
        ReliableTrigger({std::move(trigger), std::move(context)});
    }
    // The same, but before those that wait: for what concerns the screen that is just opening.
    void TriggerNext(TriggerCommand command);
    // Only during a transition.
    void EnqueueTrigger(TriggerCommand command);

    // One after the other.
    bool ChainTriggers(std::vector<TriggerCommand> commands);
    bool TraverseToState(FlowState& target, bool showLoadingScreen = false, std::string_view loadingScreen = {});
    // Back to the initial state, through all that is open.
    void Restart();

    // ---- What is going on ------------------------------------------------------------------------------------------

    FlowState* ActiveState() const { return m_activeState.Get(); } // None before the first one is entered.
    TransitionState CurrentTransitionState() const { return m_state; }
    bool IsTransitioning() const { return m_state != TransitionState::Idle; }
    float TransitionProgress() const; // From 0 to 1.
    bool ShowingLoadingScreen() const { return !m_loadingScene.Name().empty(); }
    const std::string& ActiveLoadingScreen() const { return m_loadingScene.Name(); }

    // Whether a popup lies, or will lie, over the screen that has this scene.
    bool IsCovered(const Engine::Scene& scene) const;

    Engine::Event<TransitionState>& OnTransitionStateChanged() { return m_onTransitionStateChanged; }
    // Once for all triggers that follow each other without a rest.
    Engine::Event<>& OnTransitionBegin() { return m_onTransitionBegin; }
    Engine::Event<>& OnTransitionCompleted() { return m_onTransitionCompleted; }
    // For each trigger, but not for one that leads to the active state.
    Engine::Event<const FlowContext&>& OnStateChangeStart() { return m_onStateChangeStart; }
    Engine::Event<const FlowContext&>& OnTargetStateEnter() { return m_onTargetStateEnter; }
    Engine::Event<const FlowContext&>& OnStateChangeEnd() { return m_onStateChangeEnd; }
    Engine::Event<>& OnRestartFlow() { return m_onRestartFlow; }

    // Asked about every trigger before the flow looks for it. The first answer counts.
    using TriggerSearch =
        std::function<std::optional<FlowTriggerOverride>(std::string_view name, FlowState* origin, FlowContext&)>;
    Engine::HandlerId AddTriggerSearch(TriggerSearch search);
    void RemoveTriggerSearch(Engine::HandlerId id) { m_triggerSearch.Remove(id); }

    // ---- For a game's own manager ----------------------------------------------------------------------------------

    virtual std::string InitialState() const;
    // Around every transition.
    virtual void BeginDisableAllInput();
    virtual void EndDisableAllInput();
    // Somewhere else than it was to, since a state has failed.
    virtual void OnLedBack() {}

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<FlowManager>& type);

private:
    struct FlowTransitionParams
    {
        FlowState* m_from = nullptr; // From here up to what it has in common with the target, states are popped.
        FlowState* m_target = nullptr;
        std::string m_loadingScreen = {};
        bool m_loadNow = false;
    };

    // Why a traversal ended before its target was active.
    enum class InterruptState
    {
        None,
        FromPush,
        FromEnter
    };
    struct Stop
    {
        InterruptState m_where = InterruptState::None;
        std::exception_ptr m_reason = {};
    };

    struct TriggerQuery
    {
        std::string_view m_name;
        std::optional<FlowTriggerOverride> m_answer = {};
    };

    bool IsRefused(std::string_view what) const;
    std::string GetLoadingScreenName(bool showLoadingScreen, std::string_view loadingScreen) const;
    std::optional<FlowTransitionParams>
    Resolve(std::string_view name, bool showLoadingScreen, std::string_view loadingScreen);
    FlowState* FindTarget(const FlowTrigger& trigger, const FlowState& owner) const;

    void Start(FlowTransitionParams params) { Process(std::move(params)).Forget(); }
    Engine::Task<> Process(FlowTransitionParams params);
    Engine::Task<> ProcessAll(FlowTransitionParams params);
    Engine::Task<> ChangeLoadingScreen(std::string name, bool loadNow = false);

    Engine::Task<> Traverse(FlowTransitionParams params);
    Engine::Task<Stop> Move(FlowTransitionParams params, InterruptState interrupt);
    Engine::Task<> TriggerToSelf();
    Engine::Task<> PopStates();
    Engine::Task<Stop> PushStates();
    std::optional<FlowTransitionParams> Redirect(const InterruptFlowException& interrupt);
    std::optional<FlowTransitionParams> LeadBack(const Stop& stop, bool isRecovering);

    void SetState(TransitionState state);
    void SetWay(FlowState& target);
    void EndTraversal();
    void UpdateLoadingProgress();

    Engine::Ref<FlowState> m_activeState;
    TransitionState m_state = TransitionState::Idle;
    FlowContext m_context{*this};
    std::vector<FlowState*> m_popList;  // Of the running traversal, the deepest state first.
    std::vector<FlowState*> m_pushList; // The target first.
    std::deque<TriggerCommand> m_queuedTriggers;

    LoadingScene m_loadingScene;
    int m_popCount = 0; // Units of progress.
    float m_invProgressCount = 1;

    Engine::Event<TransitionState> m_onTransitionStateChanged;
    Engine::Event<> m_onTransitionBegin;
    Engine::Event<> m_onTransitionCompleted;
    Engine::Event<const FlowContext&> m_onStateChangeStart;
    Engine::Event<const FlowContext&> m_onTargetStateEnter;
    Engine::Event<const FlowContext&> m_onStateChangeEnd;
    Engine::Event<> m_onRestartFlow;
    Engine::Event<TriggerQuery&> m_triggerSearch;
};

} // namespace Flow
