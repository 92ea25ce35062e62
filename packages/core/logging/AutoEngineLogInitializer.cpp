/*
 * Describes the project's log settings to the engine and, on waking, passes each of their
 * configurations to Log in the listed order, with EngineLogger as the logger type. If
 * ConfigManager has no such collection, nothing is changed.
 */
#include "packages/core/logging/AutoEngineLogInitializer.h"

#include "engine/objects/Values.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"

namespace Core
{

namespace
{
const Engine::RegisteredType<LogConfigCollectionSO> s_collection;
const Engine::RegisteredType<AutoEngineLogInitializer> s_initializer;
} // namespace

void LogConfigCollectionSO::Describe(Engine::TypeBuilder<LogConfigCollectionSO>& type)
{
    type.Base<Engine::Asset>();
    // Data knows the field by this text, not by the member's name.
    type.Field<&LogConfigCollectionSO::m_defaultLogLevel>("DefaultLogLevel");
    type.Field<&LogConfigCollectionSO::m_allConfigs>("AllConfigs");
}

void AutoEngineLogInitializer::OnWake()
{
    const auto* collection = ConfigManager::Instance().GetConfig<LogConfigCollectionSO>();
    if (!collection)
        return;
    for (const EngineLogConfig& config : collection->m_allConfigs)
        Log::CreateOrGetCategoryWithLogger<EngineLogger>(config);
}

} // namespace Core
