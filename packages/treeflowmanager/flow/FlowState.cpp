#include "packages/treeflowmanager/flow/FlowState.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"
#include "packages/treeflowmanager/flow/FlowManager.h"
#include "packages/treeflowmanager/flow/LogID.h"
#include "packages/treeflowmanager/flow/Try.h"

#include <ranges>

namespace Flow
{

namespace
{

using Core::PlatformUtility::Platform;

const Engine::RegisteredType<FlowState> s_state;
const Engine::RegisteredType<FlowDynamicState> s_dynamicState;
const Engine::RegisteredType<FlowHistoryState> s_historyState;

void LogStep(const FlowState& state, std::string_view step)
{
    Core::Log::Verbose(
        LogID::FLOW_SYSTEM, "{0}:{1} (Frame:{2})", state.Name(), step, Engine::Clock::Current().FrameCount());
}

} // namespace

void FlowTrigger::Visit(Engine::Archive& archive)
{
    archive.Require("m_name", m_name);
    archive.Field("m_targetState", m_targetState);
    archive.Field("m_triggerParent", m_triggerParent);
    archive.Field("m_forceNestedDynamicState", m_forceNestedDynamicState);
}

// ---- The tree ------------------------------------------------------------------------------------------------------

FlowStateBehaviour* FlowState::Behaviour() const
{
    return GetComponent<FlowStateBehaviour>();
}

FlowState* FlowState::WrittenParent() const
{
    const Engine::GameObject* parent = GetGameObject().Parent();
    return parent ? parent->GetComponent<FlowState>() : nullptr;
}

FlowState* FlowState::Parent() const
{
    return WrittenParent();
}

std::vector<FlowState*> FlowState::ChildStates() const
{
    std::vector<FlowState*> states;
    for (const Engine::Transform* child : GetTransform().Children())
        if (auto* state = child->GetComponent<FlowState>())
            states.push_back(state);
    return states;
}

FlowState& FlowState::Root()
{
    FlowState* root = this;
    while (FlowState* parent = root->Parent())
        root = parent;
    return *root;
}

FlowDynamicState* FlowState::ParentDynamicState()
{
    for (FlowState* state = this; state; state = state->Parent())
        if (auto* dynamicState = dynamic_cast<FlowDynamicState*>(state))
            return dynamicState;
    return nullptr;
}

bool FlowState::IsTargetOrDescendant(const FlowState& state) const
{
    for (const FlowState* above = this; above; above = above->Parent())
        if (above == &state)
            return true;
    return false;
}

Platform FlowState::PlatformTarget() const
{
    int platforms = int(Platform::Everything);
    for (const FlowState* state = this; state; state = state->Parent())
        platforms &= int(state->m_platformTarget);
    return Platform(platforms);
}

FlowState* FlowState::FindState(std::string_view name)
{
    if (!Core::PlatformUtility::IsValidForActivePlatform(m_platformTarget))
        return nullptr;
    if (Name() == name)
        return this;
    for (FlowState* child : ChildStates())
        if (FlowState* found = child->FindState(name))
            return found;
    return nullptr;
}

const FlowTrigger* FlowState::GetTrigger(std::string_view name) const
{
    const auto found = std::ranges::find(m_triggers, name, &FlowTrigger::m_name);
    return found != m_triggers.end() ? &*found : nullptr;
}

bool FlowState::WalkDepthFirst(const std::function<bool(FlowState&, int depth)>& walker, int startDepth)
{
    return walker(*this, startDepth) &&
           std::ranges::all_of(
               ChildStates(), [&](FlowState* child) { return child->WalkDepthFirst(walker, startDepth + 1); });
}

bool FlowState::WalkDepthFirstReverse(const std::function<bool(FlowState&, int depth)>& walker, int startDepth)
{
    return std::ranges::all_of(
               ChildStates() | std::views::reverse,
               [&](FlowState* child) { return child->WalkDepthFirstReverse(walker, startDepth + 1); }) &&
           walker(*this, startDepth);
}

// ---- The way through it --------------------------------------------------------------------------------------------

void FlowState::OnInit()
{
    if (FlowStateBehaviour* behaviour = Behaviour())
        behaviour->OnInit(*this);
}

Engine::Task<> FlowState::Forward(
    std::string_view step, Engine::Task<> (FlowStateBehaviour::*operation)(FlowContext&), FlowContext& context)
{
    LogStep(*this, step);
    if (FlowStateBehaviour* behaviour = Behaviour())
        co_await (behaviour->*operation)(context);
}

Engine::Task<> FlowState::OnPush(FlowContext& context)
{
    return Forward("OnPush", &FlowStateBehaviour::OnPush, context);
}

Engine::Task<> FlowState::OnEnter(FlowContext& context)
{
    return Forward("OnEnter", &FlowStateBehaviour::OnEnter, context);
}

Engine::Task<> FlowState::OnExit(FlowContext& context)
{
    return Forward("OnExit", &FlowStateBehaviour::OnExit, context);
}

Engine::Task<> FlowState::OnPop(FlowContext& context)
{
    return Forward("OnPop", &FlowStateBehaviour::OnPop, context);
}

Engine::Task<> FlowState::OnTriggerToSelf(FlowContext& context)
{
    return Forward("OnTriggerToSelf", &FlowStateBehaviour::OnTriggerToSelf, context);
}

void FlowState::OnFlowComplete(FlowContext& context)
{
    LogStep(*this, "OnFlowComplete");
    if (FlowStateBehaviour* behaviour = Behaviour())
        behaviour->OnFlowComplete(context);
}

float FlowState::LoadingProgress() const
{
    const FlowStateBehaviour* behaviour = Behaviour();
    return behaviour ? behaviour->LoadingProgress() : 0;
}

float FlowState::UnloadingProgress() const
{
    const FlowStateBehaviour* behaviour = Behaviour();
    return behaviour ? behaviour->UnloadingProgress() : 0;
}

int FlowState::TrackProgress(bool loading) const
{
    const FlowStateBehaviour* behaviour = Behaviour();
    return behaviour ? behaviour->TrackProgress(loading) : 0;
}

void FlowState::Describe(Engine::TypeBuilder<FlowState>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&FlowState::m_platformTarget, &FlowState::m_triggers>();
}

// ---- Dynamic states ------------------------------------------------------------------------------------------------

Engine::Task<> FlowDynamicState::OnPush(FlowContext& context)
{
    m_dynamicParent = context.CurrentTraversingState();
    return FlowState::OnPush(context);
}

Engine::Task<> FlowDynamicState::OnPop(FlowContext& context)
{
    const std::exception_ptr error = co_await Try([&] { return FlowState::OnPop(context); });
    m_dynamicParent = nullptr; // Whatever happened, the tree is no longer there.
    RethrowIf(error);
}

void FlowDynamicState::Describe(Engine::TypeBuilder<FlowDynamicState>& type)
{
    type.Base<FlowState>();
}

// ---- History states ------------------------------------------------------------------------------------------------

Engine::Task<> FlowHistoryState::OnPush(FlowContext& context)
{
    m_recording =
        context.Manager().OnStateChangeEnd().Add([this](const FlowContext& transition) { Record(transition); });
    if (context.TargetActiveState() == m_previousState.Get() && !context.HaveUserData())
        context.SetUserData(m_userData);
    return FlowState::OnPush(context);
}

void FlowHistoryState::Record(const FlowContext& context)
{
    // A popup somewhere on top is no place to come back to.
    const FlowDynamicState* tree = context.TargetActiveState()->ParentDynamicState();
    if (tree && tree != ParentDynamicState())
        return;
    m_previousState = context.TargetActiveState();
    m_userData = context.AnyUserData();
}

Engine::Task<> FlowHistoryState::OnEnter(FlowContext& context)
{
    m_previousState = nullptr;
    m_userData = {};
    return FlowState::OnEnter(context);
}

Engine::Task<> FlowHistoryState::OnPop(FlowContext& context)
{
    context.Manager().OnStateChangeEnd().Remove(m_recording);
    return FlowState::OnPop(context);
}

void FlowHistoryState::Describe(Engine::TypeBuilder<FlowHistoryState>& type)
{
    type.Base<FlowState>();
}

} // namespace Flow
