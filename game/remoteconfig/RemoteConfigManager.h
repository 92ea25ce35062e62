#pragma once

#include "engine/events/Event.h"
#include "game/data/IRemoteConfig.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/SimpleSingleton.h"
#include "packages/orvane/services/RemoteConfigService.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

// Asks the back-end for its settings once, while the game starts. Without an answer, those of the last time count.
class RemoteConfigManager : public IRemoteConfig,
                            public Core::SimpleSingleton<RemoteConfigManager>,
                            public Core::ISingletonInitialiser<Orvane::OrvaneManager>
{
public:
    // Set before it starts; nobody is asked otherwise.
    bool m_enabled = false;

    Engine::Task<bool> Initialise(Orvane::OrvaneManager& online) override;

    bool Enabled() const override { return m_enabled; }
    const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const override;

    using Resources = Orvane::RemoteConfigService::ResourceTable;
    Engine::Event<const Resources&>& OnConfigsLoaded() { return m_onConfigsLoaded; }

    static void Describe(Engine::TypeBuilder<RemoteConfigManager>& type) { type.Interface<IRemoteConfig>(); }

private:
    const Orvane::RemoteConfigService* m_service = nullptr;
    Engine::Event<const Resources&> m_onConfigsLoaded;
};

} // namespace Game
