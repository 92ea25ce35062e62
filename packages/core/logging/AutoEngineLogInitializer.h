#pragma once

#include "engine/objects/Asset.h"
#include "engine/objects/Component.h"
#include "packages/core/logging/EngineLog.h"

#include <vector>

namespace Core
{

// Log settings that a project brings as data, in place of those that the code declared.
class LogConfigCollectionSO : public Engine::Asset
{
public:
    LogLevel m_defaultLogLevel = LogLevel::NoVerbose;
    std::vector<EngineLogConfig> m_allConfigs;

    static void Describe(Engine::TypeBuilder<LogConfigCollectionSO>& type);
};

// Applies the project's log settings as it wakes, before any manager.
class AutoEngineLogInitializer : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = -31999;

    void OnWake() override;
};

} // namespace Core
