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

// In the log, and to the makers.
void Report(const std::string& fault)
{
    Core::Log::Error(LogID::BALANCING, "{0}", fault);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::runtime_error(fault)));
}

void Load(BalancingData& data, const Resource& resource)
{
    Engine::JsonValue content = Engine::JSON::Deserialise(Core::DeGZIPData(resource.At("data")));
    Engine::JsonValue settings = Engine::JSON::Deserialise(Core::DeGZIPData(resource.At("settings")));
    auto* tables = content.As<Engine::JsonDictionary>();
    if (!tables)
        throw std::invalid_argument("there are no tables");
    const ClientVersion application = ClientVersion::Current();
    BalancingData::RemoveUnusable(application, *tables, settings);
    data.LoadTables(*tables);
    data.LoadSettings(settings);
    data.RemoveDataNotForVersion(application);
    const BalancingData::Faults faults = data.FindFaults();
    if (!faults.m_fatal.empty())
        throw std::invalid_argument(faults.m_fatal.front());
    for (const std::string& fault : faults.m_others)
        Report("Remote balancing: " + fault);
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
        Report(Engine::Format("The built-in balancing data stays: {0}", error.what()));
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
