#include "game/data/BalancingManager.h"

#include "engine/diagnostics/CrashReporter.h"
#include "engine/json/JSON.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/GZip.h"

namespace Game
{

namespace
{

using Resource = Engine::Dictionary<std::string, std::string>;

void Load(BalancingData& data, const Resource& resource)
{
    const Engine::JsonValue tables = Engine::JSON::Deserialise(Core::DeGZIPData(resource.At("data")));
    if (!tables.As<Engine::JsonDictionary>())
        throw std::invalid_argument("there are no tables");
    data.LoadTables(*tables.As<Engine::JsonDictionary>());
    data.LoadSettings(Engine::JSON::Deserialise(Core::DeGZIPData(resource.At("settings"))));
    data.RemoveDataNotForVersion(ClientVersion::Current());
    if (const std::vector<std::string> faults = data.FindFaults(); !faults.empty())
        throw std::invalid_argument(faults.front());
}

} // namespace

void BalancingManager::OnWake()
{
    BaseSingleton::OnWake();
    BalancingData data;
    data.LoadBuiltIn();
    data.RemoveDataNotForVersion(ClientVersion::Current());
    Use(std::move(data));
}

Engine::Task<bool> BalancingManager::Initialise(IRemoteConfig& remoteConfig)
{
    if (!remoteConfig.Enabled())
        co_return true;
    try
    {
        const Resource* resource = remoteConfig.BalancingDataResource();
        if (!resource)
            throw std::runtime_error("Remote balancing data is null!");
        BalancingData data = m_data;
        Load(data, *resource);
        Use(std::move(data));
    }
    catch (const std::exception& error)
    {
        Core::Log::Error(LogID::BALANCING, "The built-in balancing data stays: {0}", error.what());
        Engine::CrashReporter::Current().Exception(std::current_exception());
    }
    co_return true;
}

void BalancingManager::Use(BalancingData data)
{
    m_data = std::move(data);
    Core::Log::Info(
        LogID::BALANCING, "Balance Setting Version {0}", m_data.Settings().ClientVersions().front().m_clientVersion);
}

} // namespace Game
