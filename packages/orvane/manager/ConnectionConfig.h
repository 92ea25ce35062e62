#pragma once

#include "engine/objects/Asset.h"
#include "packages/orvane/deployment/Deployment.h"

namespace Orvane
{

// Which back-end the game talks to. Start-up code sets it, from the deployment's file:
//
//     auto& config = Engine::Asset::Create<ConnectionConfig>();
//     config.m_deployment = Deployment::Read(file);
//     Core::ConfigManager::Instance().SetConfig(config);
class ConnectionConfig : public Engine::Asset
{
public:
    Deployment m_deployment;

    // No scene or asset file may hold secrets, so there are no fields.
    static void Describe(Engine::TypeBuilder<ConnectionConfig>& type) { type.Base<Engine::Asset>(); }
};

} // namespace Orvane
