#include "packages/core/configuration/ConfigManager.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "packages/core/utils/TypeUtils.h"

namespace Core
{

namespace
{

const Engine::RegisteredType<ConfigManager> s_type;
const Engine::ApplicationState<Engine::Ref<ConfigManager>> s_instance;

} // namespace

void ConfigManager::Describe(Engine::TypeBuilder<ConfigManager>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&ConfigManager::m_allConfigs>("AllConfigs");
}

ConfigManager& ConfigManager::Instance()
{
    if (!*s_instance)
        *s_instance = Engine::LoadResource<ConfigManager>(ASSET_NAME);
    if (!*s_instance)
        *s_instance = &Engine::Asset::Create<ConfigManager>();
    return **s_instance;
}

void ConfigManager::SetConfig(Engine::Asset& newConfig)
{
    const Engine::Type* family = TypeUtils::GetMainSubclassType(newConfig.GetType(), Engine::Type::Of<Engine::Asset>());
    std::erase_if(
        m_allConfigs,
        [&](const Engine::Ref<Engine::Asset>& config) { return !config || config->GetType().IsA(*family); });
    m_allConfigs.emplace_back(&newConfig);
}

} // namespace Core
