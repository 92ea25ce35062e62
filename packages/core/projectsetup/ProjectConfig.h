#pragma once

#include "engine/device/Device.h"
#include "engine/objects/Asset.h"

#include <string>
#include <string_view>
#include <vector>

namespace Core
{

// Who the application is: names, versions and store ids, set when it is built, with further settings assets.
class ProjectConfig : public Engine::Asset
{
public:
    static constexpr std::string_view ASSET_NAME = "ProjectConfig";

    // From the built-in resources; an empty one when there is none.
    static ProjectConfig& Instance();

    // The first of exactly that type.
    Engine::Asset* GetConfig(const Engine::Type& type) const;
    // The first of that type or one that derives from it.
    template<class T>
    T* GetConfig() const
    {
        for (const Engine::Ref<Engine::Asset>& config : m_configs)
            if (T* match = dynamic_cast<T*>(config.Get()))
                return match;
        return nullptr;
    }

    std::string m_appName = Engine::Device::BuiltName();
    std::string m_appShortName = Engine::Device::BuiltName();
    std::string m_buildNumber;
    std::string m_buildTime;
    std::string m_buildBundleIdentifier;
    std::string m_buildVersion = Engine::Device::BuiltVersion();
    std::string m_iTunesApplicationIdentifier;
    std::string m_googlePlayProjectIdentifier;
    std::vector<Engine::Ref<Engine::Asset>> m_configs;

    static void Describe(Engine::TypeBuilder<ProjectConfig>& type);
};

} // namespace Core
