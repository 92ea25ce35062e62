#pragma once

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "packages/core/text/ForeignJson.h"

namespace Game
{

// Records that are kept or sent as JSON texts. They name their fields in a Visit function; see Archive.h. Reading one
// forgives as Engine::FromJson does.
template<class T>
concept IDeserialisable = std::default_initializable<T> && requires(T record, Engine::Archive& archive)
{
    record.Visit(archive);
};

class DataSerialisation
{
public:
    // "{}" stands for no record. Reading a text that holds no object gives none too.
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const T& record)
    {
        return Engine::JSON::Serialise(Engine::ToJson(record));
    }
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const std::optional<T>& record)
    {
        return record ? SerialiseToJSON(*record) : "{}";
    }
    template<IDeserialisable T>
    static std::optional<T> DeserializeJSON(std::string_view json)
    {
        const Engine::JsonValue data = Core::ReadForeignJson(json);
        const auto* fields = data.As<Engine::JsonDictionary>();
        return fields && !fields->Empty() ? std::optional(Engine::FromJson<T>(data)) : std::nullopt;
    }

    // None for a text that holds no list.
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const std::vector<T>& records)
    {
        return Engine::JSON::Serialise(Engine::ToJson(records));
    }
    template<IDeserialisable T>
    static std::optional<std::vector<T>> DeserializeJSONToList(std::string_view json)
    {
        const Engine::JsonValue data = Core::ReadForeignJson(json);
        return data.As<Engine::JsonList>() ? std::optional(Engine::FromJson<std::vector<T>>(data)) : std::nullopt;
    }
};

} // namespace Game
