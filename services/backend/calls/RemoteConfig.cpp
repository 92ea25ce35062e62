#include "services/backend/calls/RemoteConfig.h"

#include "engine/json/JSON.h"
#include "packages/core/text/GZip.h"
#include "services/backend/calls/SoldProducts.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;

namespace
{

JsonDictionary PackBalancing(const Content& content)
{
    const std::filesystem::path folder = "Resources/Balancing";
    JsonDictionary tables;
    for (const std::string& name : content.List(folder))
        tables[name] = content.Read(folder / (name + ".json"));
    const Engine::JsonValue settings = tables.At("Settings");
    tables.Remove("Settings");
    return {
        {"data", Core::GZipData(Engine::JSON::Serialise(tables))},
        {"settings", Core::GZipData(Engine::JSON::Serialise(settings))}};
}

} // namespace

RemoteConfig::RemoteConfig(Database& database, const Content& content, Routes& routes)
{
    Add("balancing_data", PackBalancing(content));
    JsonDictionary store = AsObject(content.Read("Resources/Store/ProductCatalogue.json"));
    store["catalogue"] = KeepSoldProducts(Call::Require<JsonDictionary>(store, "catalogue"), database);
    Add("ProductCatalogue", store);
    const std::filesystem::path folder = "Backend/RemoteConfig";
    for (const std::string& name : content.List(folder))
    {
        const Engine::JsonValue values = content.Read(folder / (name + ".json"));
        if (!values.As<JsonDictionary>())
            throw std::runtime_error((folder / name).string() + ".json is no object");
        Add(name, AsObject(values));
    }
    routes.Add("/remote_app_config/v2/get", Access::Clients, this, &RemoteConfig::Get);
}

// Clients take texts only; what is more than that, they parse themselves.
void RemoteConfig::Add(const std::string& name, const JsonDictionary& values)
{
    JsonDictionary texts;
    for (const auto& [key, value] : values)
        texts[key] = value.As<std::string>() ? value : Engine::JsonValue(Engine::JSON::Serialise(value));
    const std::string version = Digest(Engine::JSON::Serialise(texts));
    m_resources[name] = {{"resource_name", name}, {"resource_version", version}, {"key_values", texts}};
}

// All are named each time, since a client drops those that are not. The values that it has already are left out.
JsonDictionary RemoteConfig::Get(const Call& call)
{
    const auto* known = call.m_arguments.Find<JsonDictionary>("resource_versions");
    JsonList resources;
    for (const auto& [name, resource] : m_resources)
    {
        const Engine::JsonValue& version = resource.At("resource_version");
        const Engine::JsonValue* knownVersion = known ? known->Find(name) : nullptr;
        resources.push_back(
            knownVersion && *knownVersion == version
                ? JsonDictionary{{"resource_name", name}, {"resource_version", version}}
                : resource);
    }
    return {{"resources", resources}};
}

} // namespace Backend
