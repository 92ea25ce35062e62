#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/ComponentLoop.h"

namespace Engine::ExecuteEvents
{

// The object itself or the nearest one above it with a running handler of a kind; none without.
template<class Handler>
GameObject* GetEventHandler(GameObject* object)
{
    for (; object; object = object->Parent())
        for (const Component* component : object->Components())
            if (component->IsActiveAndEnabled() && dynamic_cast<const Handler*>(component))
                return object;
    return nullptr;
}

// Calls all running handlers of an object. An error in one ends that call only.
template<class Handler, class... Data, class... Arguments>
void Execute(GameObject* object, void (Handler::*function)(Data...), Arguments&&... arguments)
{
    if (!object)
        return;
    ComponentLoop::Current().Broadcast(
        *object, ComponentLoop::Below::No,
        [&](Component& component)
        {
            if (auto* handler = dynamic_cast<Handler*>(&component))
                (handler->*function)(arguments...);
        });
}

// Calls the handlers of the nearest object that has some, and tells which one that is.
template<class Handler, class... Data, class... Arguments>
GameObject* ExecuteHierarchy(GameObject* object, void (Handler::*function)(Data...), Arguments&&... arguments)
{
    GameObject* target = GetEventHandler<Handler>(object);
    Execute(target, function, arguments...);
    return target;
}

} // namespace Engine::ExecuteEvents
