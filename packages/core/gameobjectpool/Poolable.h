#pragma once

#include "engine/objects/Component.h"

namespace Core
{

// The base of behaviours that are pooled and want to hear of it; a scene object has one at the most. Unlike other
// pooled objects, one with it may be renamed.
class Poolable : public Engine::Component
{
public:
    int m_poolScopeID = -1;      // The scope that copies come from and return to.
    int m_prefabInstanceID = -1; // The pool's own: the source that this is a copy of.

    // In its new place, before it becomes active.
    virtual void OnSpawn() {}
    // After it became inactive, in its old place.
    virtual void OnDespawn() {}

    static void Describe(Engine::TypeBuilder<Poolable>& type);
};

} // namespace Core
