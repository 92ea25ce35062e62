#pragma once

#include "engine/objects/Asset.h"
#include "engine/scenes/Assets.h"

#include <string_view>
#include <vector>

namespace Core
{

// Hands out the settings assets by their type, one for each family. A family is an asset class that derives directly
// from Engine::Asset, with all that derive from it.
class ConfigManager : public Engine::Asset
{
public:
    static constexpr std::string_view ASSET_NAME = "ConfigManagerData";

    // The application's registry, from the built-in resources; an empty one when there is none.
    static ConfigManager& Instance();

    // None when there is no such settings asset.
    template<class T>
    T* GetConfig() const
    {
        for (const Engine::Ref<Engine::Asset>& config : m_allConfigs)
            if (T* match = dynamic_cast<T*>(config.Get()))
                return match;
        return nullptr;
    }

    // Replaces the asset of the same family.
    void SetConfig(Engine::Asset& newConfig);
    void Clear() { m_allConfigs.clear(); }

    static void Describe(Engine::TypeBuilder<ConfigManager>& type);

private:
    std::vector<Engine::Ref<Engine::Asset>> m_allConfigs;
};

} // namespace Core
