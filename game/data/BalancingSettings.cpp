#include "game/data/BalancingSettings.h"

#include "game/data/SettingsData.h"

namespace Game
{

namespace
{

void Process(BalancingSettings::Categories& categories, SettingsData data)
{
    std::apply([&data](auto&... category) { (category.ProcessData(data), ...); }, categories);
}

template<class T>
const T& Require(const Engine::JsonValue& owner, std::string_view key)
{
    const auto* fields = owner.As<Engine::JsonDictionary>();
    const auto* value = fields ? fields->Find<T>(key) : nullptr;
    if (!value)
        throw std::invalid_argument("settings need '" + std::string(key) + "'");
    return *value;
}

BalancingSettings::ABVersion LoadABVersion(const Engine::JsonValue& data)
{
    BalancingSettings::ABVersion version = {Require<std::string>(data, "ab_version"), {}};
    Process(version.m_settings, SettingsData::Reading(Require<Engine::JsonDictionary>(data, "balancing_settings")));
    return version;
}

Engine::JsonValue Save(BalancingSettings::ABVersion version)
{
    Engine::JsonDictionary settings;
    Process(version.m_settings, SettingsData::Writing(settings));
    return Engine::JsonDictionary{{"ab_version", version.m_abVersion}, {"balancing_settings", std::move(settings)}};
}

} // namespace

void BalancingSettings::Load(const Engine::JsonValue& entries)
{
    const auto* list = entries.As<Engine::JsonList>();
    if (!list)
        throw std::invalid_argument("there is no list of settings");

    m_clientVersions.clear();
    for (const Engine::JsonValue& item : *list)
    {
        Entry& entry = m_clientVersions.emplace_back(Require<std::string>(item, "client_version"));
        for (const Engine::JsonValue& version : Require<Engine::JsonList>(item, "ab_versions"))
            entry.m_abVersions.push_back(LoadABVersion(version));
        if (entry.m_abVersions.empty())
            throw std::invalid_argument("there are no settings for version " + entry.m_clientVersion);
    }
}

Engine::JsonList BalancingSettings::Serialize() const
{
    Engine::JsonList entries;
    for (const Entry& entry : m_clientVersions)
    {
        Engine::JsonList versions;
        std::ranges::transform(entry.m_abVersions, std::back_inserter(versions), Save);
        entries.push_back(
            Engine::JsonDictionary{{"client_version", entry.m_clientVersion}, {"ab_versions", std::move(versions)}});
    }
    return entries;
}

void BalancingSettings::RemoveDataNotForVersion(const ClientVersion& application)
{
    Game::RemoveDataNotForVersion(application, m_clientVersions, &Entry::m_clientVersion, "BalancingSettings");
}

} // namespace Game
