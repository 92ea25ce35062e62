#include "packages/treeflowmanager/flow/FlowManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/core/application/SleepSupressionScope.h"
#include "packages/treeflowmanager/behaviours/SceneStateBehaviour.h"
#include "packages/treeflowmanager/flow/LogID.h"
#include "packages/treeflowmanager/flow/Try.h"

#include <numeric>
#include <ranges>

namespace Flow
{

namespace
{

using Core::Log;

const Engine::RegisteredType<FlowManager> s_manager;

constexpr int MostRedirects = 10;

std::string NameOf(const FlowState* state)
{
    return state ? state->Name() : "[none]";
}

void Report(std::string_view step, const FlowState* state, const std::exception_ptr& error)
{
    if (error)
        Log::Error(LogID::FLOW_SYSTEM, "{0} of state {1} failed: {2}", step, NameOf(state), Engine::Describe(error));
}

template<class... Arguments>
void Raise(const Engine::Event<Arguments...>& event, std::type_identity_t<Arguments>... arguments)
{
    Engine::CallGuarded([&] { event.Raise(arguments...); });
}

// Whether a walk up from one state meets the other before it leaves a dynamic tree.
bool IsReachedDirectly(const FlowState& owner, const FlowState& from)
{
    for (const FlowState* state = &from; state; state = state->Parent())
    {
        if (state == &owner)
            return true;
        if (dynamic_cast<const FlowDynamicState*>(state))
            return false;
    }
    return false;
}

// Where a popup opens whose trigger was found outside the one that is active: in place of that.
FlowState* FindAttachPoint(FlowState& owner, FlowState& active)
{
    for (const FlowDynamicState* tree = active.ParentDynamicState(); tree && tree->Parent();)
    {
        FlowState* attachPoint = tree->Parent();
        if (IsReachedDirectly(owner, *attachPoint))
            return attachPoint;
        tree = attachPoint->ParentDynamicState();
    }
    return &owner;
}

} // namespace

// ---- Start ---------------------------------------------------------------------------------------------------------

void FlowManager::OnWake()
{
    Core::Singleton<FlowManager>::OnWake();
    Log::Info(LogID::FLOW_SYSTEM, "Start Flowmachine: {0}", Engine::Clock::Current().FrameCount());
    if (m_flowMachine)
        m_flowMachine->OnInit();
    const std::string name = InitialState();
    FlowState* initial = m_flowMachine ? m_flowMachine->FindState(name) : nullptr;
    if (initial)
        Start({nullptr, initial, GetLoadingScreenName(true, m_bootLoadingScreen), true});
    else
        Log::Error(
            LogID::FLOW_SYSTEM,
            "Unable to start FlowManager! Target state {0} not found!\nMake sure it is under a valid state hierarchy "
            "for the current target platform!",
            name);
}

std::string FlowManager::InitialState() const
{
    for (const PlatformStatePair& pair : m_initialState)
        if (Core::PlatformUtility::IsValidForActivePlatform(pair.m_platformFlag))
            return pair.m_state;
    return {};
}

void FlowManager::BeginDisableAllInput()
{
    Log::Warning(
        LogID::FLOW_SYSTEM, "Please override this to implement proper disabling of all Input! Otherwise, transitions "
                            "will have them disabled!");
}

void FlowManager::EndDisableAllInput()
{
    Log::Warning(
        LogID::FLOW_SYSTEM, "Please override this to implement proper enabling of all Input! Otherwise, transitions "
                            "will not have input function correctly.");
}

// ---- Triggers ------------------------------------------------------------------------------------------------------

bool FlowManager::IsRefused(std::string_view what) const
{
    if (IsTransitioning())
        Log::Error(LogID::FLOW_SYSTEM, "Cannot trigger new state traversal while one is happening!{0}", what);
    return IsTransitioning();
}

bool FlowManager::Trigger(std::string_view name, bool showLoadingScreen, std::string_view loadingScreen)
{
    if (IsRefused(" Trigger Name: " + std::string(name)))
        return false;
    std::optional<FlowTransitionParams> params = Resolve(name, showLoadingScreen, loadingScreen);
    if (params)
        Start(std::move(*params));
    return params.has_value();
}

bool FlowManager::TriggerWithContext(
    std::string_view name, UserData contextData, bool showLoadingScreen, std::string_view loadingScreen)
{
    if (IsRefused(" Trigger Name: " + std::string(name)))
        return false;
    m_context.SetUserData(std::move(contextData));
    const bool isStarted = Trigger(name, showLoadingScreen, loadingScreen);
    if (!isStarted)
        m_context.ClearUserData(); // It is for nobody else.
    return isStarted;
}

void FlowManager::ReliableTrigger(TriggerCommand command)
{
    if (IsTransitioning())
        EnqueueTrigger(std::move(command));
    else
        TriggerWithContext(
            command.m_trigger, std::move(command.m_context), command.m_showLoadingScreen, command.m_loadingScreen);
}

void FlowManager::TriggerNext(TriggerCommand command)
{
    if (IsTransitioning())
        m_queuedTriggers.push_front(std::move(command));
    else
        ReliableTrigger(std::move(command));
}

void FlowManager::EnqueueTrigger(TriggerCommand command)
{
    if (IsTransitioning())
        m_queuedTriggers.push_back(std::move(command));
    else
        Log::Error(LogID::FLOW_SYSTEM, "EnqueueTrigger is designed for use during a transition. Use Trigger instead.");
}

bool FlowManager::ChainTriggers(std::vector<TriggerCommand> commands)
{
    if (IsRefused(""))
        return false;
    if (commands.empty())
    {
        Log::Error(LogID::FLOW_SYSTEM, "Invalid trigger commands. Cannot be empty!");
        return false;
    }
    const TriggerCommand& first = commands.front();
    std::optional<FlowTransitionParams> params =
        Resolve(first.m_trigger, first.m_showLoadingScreen, first.m_loadingScreen);
    if (!params)
        return false;
    m_context.SetUserData(first.m_context);
    std::ranges::move(commands | std::views::drop(1), std::back_inserter(m_queuedTriggers));
    Start(std::move(*params));
    return true;
}

bool FlowManager::TraverseToState(FlowState& target, bool showLoadingScreen, std::string_view loadingScreen)
{
    if (IsRefused(""))
        return false;
    FlowState* destination = target.DestinationState();
    if (!destination)
        return false;
    if (destination != ActiveState())
        Start({ActiveState(), destination, GetLoadingScreenName(showLoadingScreen, loadingScreen)});
    return true;
}

void FlowManager::Restart()
{
    if (IsTransitioning())
    {
        Log::Error(LogID::FLOW_SYSTEM, "Cannot restart flow manager while flow is transitioning!");
        return;
    }
    Raise(m_onRestartFlow);
    m_queuedTriggers.clear();
    FlowState* initial = m_flowMachine->FindState(InitialState());
    FlowState* root = m_flowMachine->RootState();
    if (!initial || !root)
        return;
    if (ActiveState() && ActiveState() != initial)
        FlowMachine::ListStateTraversal(ActiveState(), *root, m_popList, m_pushList);
    Start({ActiveState() ? root : nullptr, initial, GetLoadingScreenName(true, m_restartLoadingScreen)});
}

Engine::HandlerId FlowManager::AddTriggerSearch(TriggerSearch search)
{
    return m_triggerSearch.Add(
        [this, search = std::move(search)](TriggerQuery& query)
        {
            if (!query.m_answer)
                query.m_answer = search(query.m_name, ActiveState(), m_context);
        });
}

std::string FlowManager::GetLoadingScreenName(bool showLoadingScreen, std::string_view loadingScreen) const
{
    if (!showLoadingScreen)
        return {};
    if (loadingScreen.empty() && !m_flowMachine->m_loadingScenes.empty())
        return m_flowMachine->m_loadingScenes.front().m_name;
    return std::string(loadingScreen);
}

// Leaves what has to be popped in the list.
std::optional<FlowManager::FlowTransitionParams>
FlowManager::Resolve(std::string_view name, bool showLoadingScreen, std::string_view loadingScreen)
{
    TriggerQuery query{name};
    Raise(m_triggerSearch, query);
    FlowTransitionParams params;
    params.m_loadingScreen =
        query.m_answer ? GetLoadingScreenName(query.m_answer->m_showLoadingScreen, query.m_answer->m_loadingScreen)
                       : GetLoadingScreenName(showLoadingScreen, loadingScreen);

    FlowState* active = ActiveState();
    FlowMachine::FoundTrigger found;
    if (query.m_answer && query.m_answer->m_trigger && active)
        found = {&*query.m_answer->m_trigger, active};
    else
        found = FlowMachine::FindTrigger(name, active);
    if (!found.m_trigger)
    {
        Log::Error(LogID::FLOW_SYSTEM, "Cannot find trigger {0} from state {1}!", name, NameOf(active));
        return std::nullopt;
    }
    FlowState* target = params.m_target = FindTarget(*found.m_trigger, *found.m_owner);
    if (!target)
    {
        Log::Error(
            LogID::FLOW_SYSTEM,
            "Trigger {0}:{1} pointing to invalid state {2}!\n Make sure it is under a valid state hierarchy for the "
            "current target platform!",
            NameOf(active), found.m_trigger->m_name, found.m_trigger->TargetState());
        return std::nullopt;
    }

    params.m_from = active;
    if (target == active)
        return params;
    FlowState* owner = found.m_owner;
    if (dynamic_cast<FlowDynamicState*>(&target->Root())) // One that isn't open yet.
    {
        if (found.m_trigger->m_forceNestedDynamicState || IsReachedDirectly(*owner, *active))
            return params;
        owner = FindAttachPoint(*owner, *active);
    }
    FlowMachine::ListStateTraversal(active, *owner, m_popList, m_pushList);
    params.m_from = owner;
    return params;
}

FlowState* FlowManager::FindTarget(const FlowTrigger& trigger, const FlowState& owner) const
{
    FlowState* target = trigger.m_triggerParent ? owner.Parent() : m_flowMachine->FindState(trigger.TargetState());
    return target ? target->DestinationState() : nullptr;
}

// ---- Transitions ---------------------------------------------------------------------------------------------------

Engine::Task<> FlowManager::Process(FlowTransitionParams params)
{
    const int firstFrame = Engine::Clock::Current().FrameCount();
    Log::Info(LogID::FLOW_SYSTEM, "ProcessFlow: {0}", firstFrame);
    // From here on new triggers wait, whatever the first step is.
    m_state = params.m_loadingScreen.empty() ? TransitionState::PopingStates : TransitionState::ShowingLoading;
    Engine::CallGuarded([this] { BeginDisableAllInput(); });
    {
        const Core::SleepSupressionScope awake;
        co_await ProcessAll(std::move(params));
        // One press of a key is for one transition.
        if (Engine::Clock::Current().FrameCount() == firstFrame)
            co_await Engine::NextFrame();
        Engine::CallGuarded([this] { EndDisableAllInput(); });
    }
    SetState(TransitionState::Idle);
    if (FlowState* active = ActiveState())
        Engine::CallGuarded([&] { active->OnFlowComplete(m_context); });
    while (!IsTransitioning() && !m_queuedTriggers.empty()) // They came while the loading screen went.
    {
        TriggerCommand command = std::move(m_queuedTriggers.front());
        m_queuedTriggers.pop_front();
        ReliableTrigger(std::move(command));
    }
}

// Never fails.
Engine::Task<> FlowManager::ProcessAll(FlowTransitionParams params)
{
    if (!params.m_loadingScreen.empty())
    {
        SetWay(*params.m_target);
        co_await ChangeLoadingScreen(params.m_loadingScreen, params.m_loadNow);
    }
    Raise(m_onTransitionBegin);
    co_await Traverse(std::move(params));
    while (!m_queuedTriggers.empty())
    {
        const TriggerCommand command = std::move(m_queuedTriggers.front());
        m_queuedTriggers.pop_front();
        Log::Info(
            LogID::FLOW_SYSTEM, "Dequeued trigger {0}. There are {1} triggers left in the queue.", command.m_trigger,
            m_queuedTriggers.size());
        std::optional<FlowTransitionParams> next =
            Resolve(command.m_trigger, command.m_showLoadingScreen, command.m_loadingScreen);
        if (!next)
        {
            m_queuedTriggers.clear();
            break;
        }
        m_context.SetUserData(command.m_context);
        co_await ChangeLoadingScreen(next->m_loadingScreen);
        co_await Traverse(std::move(*next));
    }
    Raise(m_onTransitionCompleted);
    co_await ChangeLoadingScreen({});
}

Engine::Task<> FlowManager::ChangeLoadingScreen(std::string name, bool loadNow)
{
    if (name == ActiveLoadingScreen())
        co_return;
    if (ShowingLoadingScreen())
    {
        SetState(TransitionState::HidingLoading);
        const std::exception_ptr error = co_await Try([this] { return m_loadingScene.Hide(m_context); });
        Report("Hiding the loading screen", ActiveState(), error);
    }
    if (name.empty())
        co_return;
    SetState(TransitionState::ShowingLoading);
    UpdateLoadingProgress();
    const auto show = [this, &name, loadNow] { return m_loadingScene.Show(*m_flowMachine, name, loadNow, m_context); };
    const std::exception_ptr error = co_await Try(std::cref(show));
    Report("Showing the loading screen", ActiveState(), error);
}

// Goes on until some state rests: a state may lead elsewhere, or fail.
Engine::Task<> FlowManager::Traverse(FlowTransitionParams params)
{
    std::optional<FlowTransitionParams> next = std::move(params);
    InterruptState interrupt = InterruptState::None;
    bool isRecovering = false;
    int redirects = 0;
    while (next)
    {
        const Stop stop = co_await Move(std::move(*next), interrupt);
        interrupt = stop.m_where;
        EndTraversal();
        if (interrupt == InterruptState::None)
            break;
        try
        {
            std::rethrow_exception(stop.m_reason);
        }
        catch (const InterruptFlowException& exception)
        {
            isRecovering |= ++redirects > MostRedirects; // Some states send each other back for ever.
            next = isRecovering ? LeadBack(stop, true) : Redirect(exception);
        }
        catch (...)
        {
            next = LeadBack(stop, isRecovering);
            isRecovering = true;
        }
    }
    if (isRecovering)
        Engine::CallGuarded([this] { OnLedBack(); });
}

std::optional<FlowManager::FlowTransitionParams> FlowManager::Redirect(const InterruptFlowException& interrupt)
{
    Log::Warning(LogID::FLOW_SYSTEM, "A flow has been interrupted! Cancelling all pending queued triggers.");
    m_queuedTriggers.clear();
    std::optional<FlowTransitionParams> next = Resolve(interrupt.m_trigger, false, {});
    if (next)
        m_context.SetUserData(interrupt.m_context);
    else
        Log::Error(LogID::FLOW_SYSTEM, "Failed to resolve flow interruption!");
    return next;
}

// To where the player was, as long as that can be reached from the state that failed. States in between only hold
// others, and have nothing to press.
std::optional<FlowManager::FlowTransitionParams> FlowManager::LeadBack(const Stop& stop, bool isRecovering)
{
    m_queuedTriggers.clear();
    FlowState* failed = ActiveState();
    Report(stop.m_where == InterruptState::FromPush ? "Push" : "Enter", failed, stop.m_reason);
    FlowState* back = isRecovering ? nullptr : m_context.LastActiveState();
    const bool isReachable = back && back != failed && &back->Root() == &failed->Root() &&
                             !(stop.m_where == InterruptState::FromPush && back->IsTargetOrDescendant(*failed));
    if (!isReachable)
    {
        const FlowDynamicState* popup = failed->ParentDynamicState();
        back = popup && popup->Parent() ? popup->Parent() : m_flowMachine->FindState(InitialState());
    }
    if (!back || back == m_context.TargetActiveState()) // That has been tried.
        return std::nullopt;
    return FlowTransitionParams{failed, back};
}

Engine::Task<FlowManager::Stop> FlowManager::Move(FlowTransitionParams params, InterruptState interrupt)
{
    FlowState& target = *params.m_target;
    if (ActiveState() == &target)
    {
        co_await TriggerToSelf();
        co_return Stop{};
    }
    SetState(TransitionState::PopingStates);
    if (!FlowMachine::ListStateTraversal(params.m_from, target, m_popList, m_pushList))
    {
        Log::Error(
            LogID::FLOW_SYSTEM, "Cannot traverse from {0} to {1} state. They are not within the same FlowMachine!",
            NameOf(params.m_from), target.Name());
        m_queuedTriggers.clear();
        co_return Stop{};
    }
    UpdateLoadingProgress();
    SetWay(target);
    if (interrupt == InterruptState::None)
        Raise(m_onStateChangeStart, m_context);

    // What was interrupted while it was pushed has never been entered.
    if (FlowState* active = ActiveState(); active && interrupt != InterruptState::FromPush)
    {
        SetState(TransitionState::ExitingState);
        const std::exception_ptr error = co_await Try([this, active] { return active->OnExit(m_context); });
        Report("Exit", active, error);
    }
    co_await PopStates();
    Stop stop = co_await PushStates();
    if (stop.m_where != InterruptState::None)
        co_return stop;

    SetState(TransitionState::EnteringState);
    Raise(m_onTargetStateEnter, m_context);
    stop.m_reason = co_await Try([this, &target] { return target.OnEnter(m_context); });
    m_activeState = &target;
    if (stop.m_reason)
        stop.m_where = InterruptState::FromEnter;
    else
        Raise(m_onStateChangeEnd, m_context);
    co_return stop;
}

Engine::Task<> FlowManager::TriggerToSelf()
{
    FlowState* active = ActiveState();
    SetState(TransitionState::SelfTransition);
    SetWay(*active);
    const std::exception_ptr error = co_await Try([this, active] { return active->OnTriggerToSelf(m_context); });
    Report("Self-trigger", active, error);
}

Engine::Task<> FlowManager::PopStates()
{
    const std::vector<FlowState*> states = m_popList;
    for (FlowState* state : states)
    {
        FlowState* parent = state->Parent();
        const std::exception_ptr error = co_await Try([this, state] { return state->OnPop(m_context); });
        Report("Pop", state, error); // It is left all the same.
        m_context.m_currentTraversingState = parent;
    }
}

Engine::Task<FlowManager::Stop> FlowManager::PushStates()
{
    SetState(TransitionState::PushingStates);
    const std::vector<FlowState*> states(m_pushList.rbegin(), m_pushList.rend());
    for (FlowState* state : states)
    {
        const std::exception_ptr error = co_await Try([this, state] { return state->OnPush(m_context); });
        m_context.m_currentTraversingState = state;
        if (error)
        {
            m_activeState = state;
            co_return Stop{InterruptState::FromPush, error};
        }
    }
    co_return Stop{};
}

bool FlowManager::IsCovered(const Engine::Scene& scene) const
{
    bool isBelowPopup = false;
    for (const FlowState* state = IsTransitioning() ? m_context.TargetActiveState() : ActiveState(); state;
         state = state->Parent())
    {
        const auto* behaviour = state->GetComponent<SceneStateBehaviour>();
        if (behaviour && behaviour->Scene() == &scene)
            return isBelowPopup;
        isBelowPopup |= dynamic_cast<const FlowDynamicState*>(state) != nullptr;
    }
    return false;
}

void FlowManager::SetState(TransitionState state)
{
    m_state = state;
    Raise(m_onTransitionStateChanged, state);
}

void FlowManager::SetWay(FlowState& target)
{
    m_context.m_lastActiveState = m_activeState;
    m_context.m_currentTraversingState = m_activeState;
    m_context.m_targetActiveState = &target;
}

void FlowManager::EndTraversal()
{
    m_context.ClearUserData();
    m_popList.clear();
    m_pushList.clear();
}

// ---- Progress ------------------------------------------------------------------------------------------------------

void FlowManager::UpdateLoadingProgress()
{
    const auto units = [](const std::vector<FlowState*>& states, bool loading)
    {
        return std::accumulate(
            states.begin(), states.end(), 0,
            [loading](int sum, const FlowState* state) { return sum + state->TrackProgress(loading); });
    };
    m_popCount = units(m_popList, false);
    m_invProgressCount = 1 / float(std::max(m_popCount + units(m_pushList, true), 1));
}

float FlowManager::TransitionProgress() const
{
    float progress = 0;
    switch (m_state)
    {
    case TransitionState::ShowingLoading:
    case TransitionState::ExitingState:
    case TransitionState::PopingStates:
        for (const FlowState* state : m_popList)
            progress += state->UnloadingProgress();
        return progress * m_invProgressCount;
    case TransitionState::PushingStates:
    case TransitionState::EnteringState:
        for (const FlowState* state : m_pushList)
            progress += state->LoadingProgress();
        return (float(m_popCount) + progress) * m_invProgressCount;
    default:
        return 1;
    }
}

void FlowManager::PlatformStatePair::Visit(Engine::Archive& archive)
{
    archive.Field("m_platformFlag", m_platformFlag);
    archive.Require("m_state", m_state);
}

void FlowManager::Describe(Engine::TypeBuilder<FlowManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &FlowManager::m_flowMachine, &FlowManager::m_bootLoadingScreen, &FlowManager::m_restartLoadingScreen,
        &FlowManager::m_initialState>();
}

} // namespace Flow
