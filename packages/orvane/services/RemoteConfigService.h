#pragma once

#include "engine/collections/Dictionary.h"
#include "packages/orvane/services/PayloadDescription.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{

// A named set of settings from the back-end: texts by key, and maybe an asset bundle.
class RemoteConfigResource
{
public:
    enum class ResourceState
    {
        NotInitialised,
        LoadedOffline, // From the device's copy.
        LoadedOnline
    };
    enum class PayloadState
    {
        None, // It has none.
        Pending,
        Error,
        Downloaded
    };

    const std::string& Name() const { return m_name; }
    const std::string& Version() const { return m_version; }
    ResourceState State() const { return m_state; }
    const Engine::Dictionary<std::string, std::string>& ResourceData() const { return m_resourceData; }
    std::string GetResourceValue(std::string_view key, std::string_view defaultValue = {}) const;

    PayloadState PayloadLoadedState() const;
    // Null until it was downloaded.
    const Engine::AssetBundle::Pointer& Payload() const { return m_payload; }

private:
    friend class RemoteConfigService;

    // What doesn't come again stays. False for data without a name and version.
    bool LoadFromDataTree(const Engine::JsonDictionary& data, bool online);
    Engine::JsonDictionary ToDataTree() const;

    std::string m_name;
    std::string m_version;
    ResourceState m_state = ResourceState::NotInitialised;
    Engine::Dictionary<std::string, std::string> m_resourceData;
    std::optional<PayloadDescription> m_payloadDescription;
    Engine::AssetBundle::Pointer m_payload;
    bool m_hasPayloadFailed = false;
};

// The settings that the back-end has for this version of the application. The device keeps a copy, which serves until
// newer ones are there.
class RemoteConfigService : public OnlineService
{
public:
    static constexpr std::string_view StorageKey = "orvn:rc:r";

    using Resource = std::shared_ptr<RemoteConfigResource>;
    using ResourceTable = std::map<std::string, Resource, std::less<>>;

    RemoteConfigService() : OnlineService("remote_app_config", "v2") {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    void SetAppVersionNumber(std::string version) { m_appVersionNumber = std::move(version); }

    const ResourceTable& Resources() const { return m_resources; }
    // Null when there is none of that name.
    const RemoteConfigResource* GetResource(std::string_view name) const;

    // Gets what is newer, or everything, with its payloads. What the back-end no longer names goes. Ends with whether
    // all came.
    Engine::Task<bool> RequestLatestConfig(bool forceGetAll);
    // Those that are still missing.
    Engine::Task<bool> DownloadConfigPayloads();

    // Payloads were asked for since the last request began; and that after the back-end had answered.
    bool ConfigPayloadsLoaded() const { return m_configPayloadsLoaded; }
    bool ConfigLoadedFromServer() const { return m_configLoadedFromServer; }

private:
    void LoadOfflineResources();
    void Merge(const Engine::JsonList& resources);
    static Engine::Task<> DownloadPayload(Resource resource);

    std::string m_appVersionNumber = "0";
    ResourceTable m_resources;
    bool m_configPayloadsLoaded = false;
    bool m_configLoadedFromServer = false;
};

} // namespace Orvane
