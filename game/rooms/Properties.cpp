#include "game/rooms/Properties.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

namespace Realtime
{

std::string Describe(const Rooms::PropertyValue& value)
{
    const auto describe = [](const auto& content)
    {
        if constexpr (std::same_as<decltype(content), const Rooms::Bytes&>)
            return Engine::Format("{0} bytes", content.size());
        else
            return Engine::Format("{0}", content);
    };
    return std::visit(describe, value);
}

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

std::string Describe(const Rooms::Properties& properties)
{
    std::string text;
    for (const auto& [key, value] : properties)
        text += (text.empty() ? "" : ", ") + key + ": " + Describe(value);
    return '{' + text + '}';
}

} // namespace Realtime
