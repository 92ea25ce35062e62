#pragma once

#include "engine/async/Task.h"

namespace Flow
{

class FlowContext;

// What the components of a screen implement to take part in the life of its state. They stand on a root object of the
// state's scene. A cycle is: load, push, any number of times enter and exit, pop, unload.
//
// Those that give a task are awaited one by one, pop and exit in reverse. One that fails ends the transition, which
// leads back; an InterruptFlowException from push or enter leads elsewhere.

class IStateLoadHandler
{
public:
    virtual ~IStateLoadHandler() = default;
    virtual void OnLoad() = 0;
};

class IStateUnloadHandler
{
public:
    virtual ~IStateUnloadHandler() = default;
    virtual Engine::Task<> OnUnload() = 0;
};

// Takes time of its own while the state loads.
class IStateProgressHandler
{
public:
    virtual ~IStateProgressHandler() = default;
    virtual float LoadingProgress() const = 0; // From 0 to 1.
};

class IStatePushHandler
{
public:
    virtual ~IStatePushHandler() = default;
    virtual Engine::Task<> OnPush(FlowContext& context) = 0;
};

// The state becomes the active one.
class IStateEnterHandler
{
public:
    virtual ~IStateEnterHandler() = default;
    virtual Engine::Task<> OnEnter(FlowContext& context) = 0;
};

class IStateExitHandler
{
public:
    virtual ~IStateExitHandler() = default;
    virtual Engine::Task<> OnExit(FlowContext& context) = 0;
};

class IStatePopHandler
{
public:
    virtual ~IStatePopHandler() = default;
    virtual Engine::Task<> OnPop(FlowContext& context) = 0;
};

// A trigger led to the state that was active already.
class ISelfTriggerHandler
{
public:
    virtual ~ISelfTriggerHandler() = default;
    virtual Engine::Task<> OnTriggerToSelf(FlowContext& context) = 0;
};

// All is done, and new triggers are taken.
class IFlowCompleteHandler
{
public:
    virtual ~IFlowCompleteHandler() = default;
    virtual void OnFlowComplete(FlowContext& context) = 0;
};

} // namespace Flow
