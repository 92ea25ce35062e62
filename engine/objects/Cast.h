#pragma once

#include "engine/objects/Object.h"

#include <cstddef>
#include <optional>
#include <typeinfo>
#include <unordered_map>

namespace Engine
{

// As dynamic_cast, for where many objects are asked in each frame. A class has each of its bases at one place, unless
// that is a virtual one, so it is looked for once.
template<class T>
T* QuickCast(Object& object)
{
    thread_local std::unordered_map<const std::type_info*, std::optional<std::ptrdiff_t>> t_places;
    auto* const start = reinterpret_cast<std::byte*>(&object);
    const auto [known, isNew] = t_places.try_emplace(&typeid(object));
    auto& [type, place] = *known;
    if (isNew)
        if (T* match = dynamic_cast<T*>(&object))
            place = reinterpret_cast<std::byte*>(match) - start;
    return place ? reinterpret_cast<T*>(start + *place) : nullptr;
}

} // namespace Engine
