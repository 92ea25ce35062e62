#pragma once

#include "engine/objects/Type.h"

namespace Core::TypeUtils
{

// Of the type and its bases the one that derives directly from the root; none when the root isn't among them.
inline const Engine::Type* GetMainSubclassType(const Engine::Type& type, const Engine::Type& rootType)
{
    const Engine::Type* found = &type;
    while (found && found->Base() != &rootType)
        found = found->Base();
    return found;
}

} // namespace Core::TypeUtils
