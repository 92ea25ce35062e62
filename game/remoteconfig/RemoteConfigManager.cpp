/*
 * Fetches settings at start-up, announces them all in one event and looks up the balancing data on
 * demand.
 */
#include "game/remoteconfig/RemoteConfigManager.h"

#include "engine/device/Device.h"
#include "packages/orvane/manager/OrvaneManager.h"

namespace Game
{

Engine::Task<bool> RemoteConfigManager::Initialise(Orvane::OrvaneManager& online)
{
    if (!m_enabled)
        co_return true;
    auto* service = online.GetService<Orvane::RemoteConfigService>();
    // Kept before the wait, so lookups already work during the request. It stays null when
    // disabled, and BalancingDataResource then returns null.
    m_service = service;
    service->SetAppVersionNumber(Engine::Device::Current().m_applicationVersion);
    co_await service->RequestLatestConfig(true);
    m_onConfigsLoaded.Raise(service->Resources());
    co_return true;
}

const Engine::Dictionary<std::string, std::string>* RemoteConfigManager::BalancingDataResource() const
{
    const Orvane::RemoteConfigResource* resource = m_service ? m_service->GetResource("balancing_data") : nullptr;
    return resource ? &resource->ResourceData() : nullptr;
}

} // namespace Game
