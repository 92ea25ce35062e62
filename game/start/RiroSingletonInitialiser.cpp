#include "game/start/RiroSingletonInitialiser.h"

#include "game/audio/AudioManager.h"
#include "game/bots/BotController.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/data/RIROAssetBundleManager.h"
#include "game/online/OnlineServiceManager.h"
#include "game/player/BoostManager.h"
#include "game/player/NUFManager.h"
#include "game/remoteconfig/RemoteConfigManager.h"
#include "packages/core/singletons/SimpleSingleton.h"

namespace Game
{

namespace
{

// The application's own data counts, as long as nobody asks the back-end for newer.
class BuiltInConfig : public IRemoteConfig,
                      public Core::SimpleSingleton<BuiltInConfig>,
                      public Core::ISingletonInitialiser<>
{
public:
    bool Enabled() const override { return false; }
    const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const override { return nullptr; }
    Engine::Task<bool> Initialise() override { co_return true; }

    static void Describe(Engine::TypeBuilder<BuiltInConfig>& type) { type.Interface<IRemoteConfig>(); }
};

} // namespace

void RiroSingletonInitialiser::OnSetupInitialiser(Core::SingletonDependencyInitialiser& initialiser)
{
    if (m_orvane)
    {
        constexpr const char* SignedIn = "SignedIn";
        initialiser.AddSingleton(*m_orvane);
        initialiser.AddSingleton(*m_account);
        initialiser.AddCallback(SignedIn, [](OnlineServiceManager&) { return Engine::CompletedTask(true); });
        RemoteConfigManager::Instance().m_enabled = true;
        initialiser.AddSingleton<IRemoteConfig>(RemoteConfigManager::Instance(), {SignedIn});
    }
    else
        initialiser.AddSingleton<IRemoteConfig>(BuiltInConfig::Instance());
    initialiser.AddSingleton(*AudioManager::Instance());
    initialiser.AddSingleton(*BalancingManager::Instance());
    initialiser.AddSingleton(*BoostManager::Instance());
    initialiser.AddSingleton(*NUFManager::Instance());
    initialiser.AddSingleton(RIROAssetBundleManager::Instance());
    initialiser.AddSingleton(*BotController::Instance());
    initialiser.AddSingleton(*VisualDataManager::Instance());
}

} // namespace Game
