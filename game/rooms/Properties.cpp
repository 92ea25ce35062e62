#include "game/rooms/Properties.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

namespace Realtime
{

const Rooms::PropertyValue* FindProperty(const Rooms::Properties& properties, std::string_view key, std::size_t type)
{
    const auto property = properties.find(key);
    if (property == properties.end())
        return nullptr;
    if (property->second.index() == type)
        return &property->second;
    Core::Log::Error(Rollback::LogID::ROOMSERVICE, "The property {0} has another type", key);
    return nullptr;
}

} // namespace Realtime
