#pragma once

#include "game/remoteconfig/RemoteConfigManager.h"

#include <optional>

namespace Game
{

// Texts by key from one of the back-end's settings.
class RemoteKeyValueConfig
{
public:
    explicit RemoteKeyValueConfig(std::string resourceName = "KeyValueConfig") : m_resourceName(std::move(resourceName))
    {
    }
    virtual ~RemoteKeyValueConfig() = default;

    // In place of what was there, if it is among them.
    void LoadFromRemoteConfig(const RemoteConfigManager::Resources& resources);
    void ReadKeyValueConfig(Engine::Dictionary<std::string, std::string> keyValues);

    // None for an unknown key.
    std::optional<std::string> GetValue(std::string_view key) const;

    Engine::Event<>& OnValuesReceived() { return m_onValuesReceived; }

protected:
    using KeyValues = Engine::Dictionary<std::string, std::string>;
    virtual void OnDataReceived(const KeyValues& /*keyValues*/) {}

private:
    std::string m_resourceName;
    KeyValues m_keyValues;
    Engine::Event<> m_onValuesReceived;
};

} // namespace Game
