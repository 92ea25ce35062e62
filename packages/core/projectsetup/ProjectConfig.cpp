/*
 * Gives the application's settings asset to any caller, loaded at the first request and kept for
 * the application, and looks up further assets in its list.
 */
#include "packages/core/projectsetup/ProjectConfig.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"

namespace Core
{

namespace
{

const Engine::RegisteredType<ProjectConfig> s_type;
const Engine::ApplicationState<Engine::Ref<ProjectConfig>> s_instance;

} // namespace

void ProjectConfig::Describe(Engine::TypeBuilder<ProjectConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &ProjectConfig::m_appName, &ProjectConfig::m_appShortName, &ProjectConfig::m_buildNumber,
        &ProjectConfig::m_buildTime, &ProjectConfig::m_buildBundleIdentifier, &ProjectConfig::m_buildVersion,
        &ProjectConfig::m_iTunesApplicationIdentifier, &ProjectConfig::m_googlePlayProjectIdentifier>();
    type.Field<&ProjectConfig::m_configs>("Configs");
}

ProjectConfig& ProjectConfig::Instance()
{
    // The second test sees whether the load gave anything. If not, a new asset with the default
    // names and version takes its place, so the reference returned is valid either way.
    if (!*s_instance)
        *s_instance = Engine::LoadResource<ProjectConfig>(ASSET_NAME);
    if (!*s_instance)
        *s_instance = &Engine::Asset::Create<ProjectConfig>();
    return **s_instance;
}

Engine::Asset* ProjectConfig::GetConfig(const Engine::Type& type) const
{
    // Compares the identity of the type, so an asset of a derived class doesn't match, unlike in
    // the template version. Empty entries are skipped; without a match the result is null.
    for (const Engine::Ref<Engine::Asset>& config : m_configs)
        if (config && &config->GetType() == &type)
            return config.Get();
    return nullptr;
}

} // namespace Core
