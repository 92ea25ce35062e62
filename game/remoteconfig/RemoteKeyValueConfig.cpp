/*
 * Holds one named resource as a table that each load replaces whole.
 */
#include "game/remoteconfig/RemoteKeyValueConfig.h"

namespace Game
{

void RemoteKeyValueConfig::LoadFromRemoteConfig(const RemoteConfigManager::Resources& resources)
{
    // If the name is missing, the old values stay and nobody is told.
    if (const auto resource = resources.find(m_resourceName); resource != resources.end())
        ReadKeyValueConfig(resource->second->ResourceData());
}

void RemoteKeyValueConfig::ReadKeyValueConfig(KeyValues keyValues)
{
    m_keyValues = std::move(keyValues);
    // Derived classes come first, so listeners find their state already updated.
    OnDataReceived(m_keyValues);
    m_onValuesReceived.Raise();
}

std::optional<std::string> RemoteKeyValueConfig::GetValue(std::string_view key) const
{
    const std::string* value = m_keyValues.Find(key);
    return value ? std::optional(*value) : std::nullopt;
}

} // namespace Game
