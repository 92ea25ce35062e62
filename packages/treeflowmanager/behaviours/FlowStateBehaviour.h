#pragma once

#include "engine/async/Task.h"
#include "engine/objects/Component.h"

namespace Flow
{

class FlowContext;
class FlowState;

// The work of a state, on the same object. This one does nothing.
class FlowStateBehaviour : public Engine::Component
{
public:
    FlowState& Owner() const { return *m_owner; }

    // From 0 to 1. A state takes part in a transition's progress with as many units as TrackProgress gives.
    virtual float LoadingProgress() const { return 0; }
    virtual float UnloadingProgress() const { return 0; }
    virtual int TrackProgress(bool /*loading*/) const { return 0; }

    // Once, at the start.
    virtual void OnInit(FlowState& owner) { m_owner = &owner; }
    // The state comes to lie on the way from the root to the active state, or leaves it.
    virtual Engine::Task<> OnPush(FlowContext&) { co_return; }
    virtual Engine::Task<> OnPop(FlowContext&) { co_return; }
    // It becomes the active one, or ceases to be.
    virtual Engine::Task<> OnEnter(FlowContext&) { co_return; }
    virtual Engine::Task<> OnExit(FlowContext&) { co_return; }
    // A trigger led to it while it was active.
    virtual Engine::Task<> OnTriggerToSelf(FlowContext&) { co_return; }
    // The transition that led to it is over, and new triggers are taken.
    virtual void OnFlowComplete(FlowContext&) {}

private:
    FlowState* m_owner = nullptr;
};

// What a phase can load ahead of its state. Loads are counted.
class IPhaseStateLoadableBehavior
{
public:
    virtual ~IPhaseStateLoadableBehavior() = default;
    virtual float LoadingProgress() const = 0;
    virtual float UnloadingProgress() const = 0;
    virtual Engine::Task<> Load(FlowContext& context) = 0;
    virtual Engine::Task<> Unload() = 0;
};

} // namespace Flow
