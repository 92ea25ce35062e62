#include "packages/orvane/services/RemoteConfigService.h"

#include "engine/json/JSON.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"

#include <algorithm>

namespace Orvane
{

using Core::DefaultSave;
using Engine::JsonDictionary;
using Engine::Task;

// ---- One resource --------------------------------------------------------------------------------------------------

std::string RemoteConfigResource::GetResourceValue(std::string_view key, std::string_view defaultValue) const
{
    const std::string* value = m_resourceData.Find(key);
    return value ? *value : std::string(defaultValue);
}

RemoteConfigResource::PayloadState RemoteConfigResource::PayloadLoadedState() const
{
    if (!m_payloadDescription)
        return PayloadState::None;
    if (m_hasPayloadFailed)
        return PayloadState::Error;
    return m_payload ? PayloadState::Downloaded : PayloadState::Pending;
}

bool RemoteConfigResource::LoadFromDataTree(const JsonDictionary& data, bool online)
{
    const auto* version = data.Find<std::string>("resource_version");
    const auto* name = data.Find<std::string>("resource_name");
    if (!version || !name)
        return false;
    m_version = *version;
    m_name = *name;
    m_state = online ? ResourceState::LoadedOnline : ResourceState::LoadedOffline;
    if (const auto* keyValues = data.Find<JsonDictionary>("key_values"))
    {
        m_resourceData.Clear();
        for (const auto& [key, value] : *keyValues)
            if (const auto* text = value.As<std::string>())
                m_resourceData[key] = *text;
    }

    std::optional<PayloadDescription> payload =
        PayloadDescription::CreateFromDataTree(data.Find<JsonDictionary>("payload"));
    const bool isSame = payload && m_payloadDescription && payload->HasContentOf(*m_payloadDescription);
    m_payloadDescription = std::move(payload); // It may have moved.
    if (isSame)
        return true;
    m_payload.reset();
    m_hasPayloadFailed = false;
    return true;
}

JsonDictionary RemoteConfigResource::ToDataTree() const
{
    JsonDictionary data{{"resource_name", m_name}, {"resource_version", m_version}, {"key_values", m_resourceData}};
    if (m_payloadDescription)
        data["payload"] = m_payloadDescription->ToDataTree();
    return data;
}

// ---- The service ---------------------------------------------------------------------------------------------------

void RemoteConfigService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    LoadOfflineResources();
}

const RemoteConfigResource* RemoteConfigService::GetResource(std::string_view name) const
{
    const auto found = m_resources.find(name);
    return found == m_resources.end() ? nullptr : found->second.get();
}

void RemoteConfigService::LoadOfflineResources()
{
    const Engine::JsonValue stored = Core::ReadForeignJson(DefaultSave::Instance().GetString(StorageKey, ""));
    for (const JsonDictionary* data : Helpers::ObjectsIn(stored.As<Engine::JsonList>()))
    {
        const auto resource = std::make_shared<RemoteConfigResource>();
        if (resource->LoadFromDataTree(*data, false))
            m_resources[resource->Name()] = resource;
    }
}

Task<bool> RemoteConfigService::RequestLatestConfig(bool forceGetAll)
{
    m_configPayloadsLoaded = false;
    m_configLoadedFromServer = false;
    JsonDictionary arguments{{"app_version_num", m_appVersionNumber}, {"platform", "android"}};
    if (!forceGetAll)
    {
        JsonDictionary versions;
        for (const auto& [name, resource] : m_resources)
            versions[name] = resource->Version();
        arguments["resource_versions"] = std::move(versions);
    }
    const Response response = co_await Post("get", Request::None, std::move(arguments));
    const auto* resources = response.Find<Engine::JsonList>("resources");
    if (!resources)
        co_return false;

    Merge(*resources);
    const bool hasAll = co_await DownloadConfigPayloads();
    m_configLoadedFromServer = true;
    co_return hasAll;
}

void RemoteConfigService::Merge(const Engine::JsonList& resources)
{
    ResourceTable merged;
    Engine::JsonList stored;
    for (const JsonDictionary* data : Helpers::ObjectsIn(&resources))
    {
        const auto known = m_resources.find(data->Get<std::string>("resource_name"));
        const Resource resource = known == m_resources.end() ? std::make_shared<RemoteConfigResource>() : known->second;
        if (!resource->LoadFromDataTree(*data, true))
            continue;
        merged[resource->Name()] = resource;
        stored.push_back(resource->ToDataTree());
    }
    m_resources = std::move(merged);
    DefaultSave::Instance().SetString(StorageKey, Engine::JSON::Serialise(stored));
    DefaultSave::Instance().Save();
}

// ---- Payloads ------------------------------------------------------------------------------------------------------

Task<bool> RemoteConfigService::DownloadConfigPayloads()
{
    const ResourceTable resources = m_resources; // A later request has resources of its own.
    std::vector<Task<>> downloads;
    for (const auto& [name, resource] : resources)
        downloads.push_back(DownloadPayload(resource));
    for (const Task<>& download : downloads)
        co_await download;
    m_configPayloadsLoaded = true;
    co_return std::ranges::none_of(
        resources, [](const auto& entry)
        { return entry.second->PayloadLoadedState() == RemoteConfigResource::PayloadState::Error; });
}

// One that can't be had says so in its resource, and stops nothing.
Task<> RemoteConfigService::DownloadPayload(Resource resource)
{
    if (!resource->m_payloadDescription || resource->m_payload)
        co_return;
    const PayloadDescription description = *resource->m_payloadDescription;
    Engine::AssetBundle::Pointer payload;
    try
    {
        payload = co_await description.Download();
    }
    catch (const Engine::AssetBundleError& error)
    {
        Core::Log::Warning(
            LogID::ORVANE, "[DownloadPayload]: No payload {0} for {1}: {2}", description.m_alias, resource->Name(),
            error.what());
    }
    if (!resource->m_payloadDescription || !description.HasContentOf(*resource->m_payloadDescription))
        co_return; // It was replaced meanwhile.
    resource->m_hasPayloadFailed = !payload;
    resource->m_payload = std::move(payload);
}

} // namespace Orvane
