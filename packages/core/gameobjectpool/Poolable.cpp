/*
 * Registers the type and describes only the scope id; the pool sets the source's id on each copy.
 */
#include "packages/core/gameobjectpool/Poolable.h"

#include "engine/objects/Values.h"

namespace Core
{

namespace
{
const Engine::RegisteredType<Poolable> s_type;
} // namespace

void Poolable::Describe(Engine::TypeBuilder<Poolable>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&Poolable::m_poolScopeID>();
}

} // namespace Core
