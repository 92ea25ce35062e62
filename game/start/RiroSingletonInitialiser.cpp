#include "game/start/RiroSingletonInitialiser.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "game/audio/AudioManager.h"
#include "game/bots/BotController.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/data/RIROAssetBundleManager.h"
#include "game/economy/Economy.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROConsentManager.h"
#include "game/liveservices/RIRONotificationsManager.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/offers/OfferManager.h"
#include "game/online/OnlineServiceManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/remoteconfig/RemoteConfigManager.h"
#include "game/start/GameManagers.h"
#include "game/start/RIROLinkManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/singletons/SimpleSingleton.h"
#include "packages/orvane/services/TimeService.h"

#include <map>

namespace Game
{

using Core::SingletonDependencyInitialiser;
using Engine::CompletedTask;

namespace
{

constexpr const char* OnOrvaneReady = "OnOrvaneReady";
constexpr const char* OnConsentReady = "OnConsentReady";

const Engine::ApplicationState<std::map<std::string, std::string>> s_loadingKeys; // By the managers' classes.

// The application's own data counts, as long as nobody asks the back-end for newer.
class BuiltInConfig : public IRemoteConfig,
                      public Core::SimpleSingleton<BuiltInConfig>,
                      public Core::ISingletonInitialiser<>
{
public:
    bool Enabled() const override { return false; }
    const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const override { return nullptr; }
    Engine::Task<bool> Initialise() override { return CompletedTask(true); }

    static void Describe(Engine::TypeBuilder<BuiltInConfig>& type) { type.Interface<IRemoteConfig>(); }
};

// Registers managers with the text that the player reads while they start.
struct Registrations
{
    template<class Base = void, class T>
    void Add(T& manager, const char* loadingKey, std::vector<std::string> callbacks = {}) const
    {
        (*s_loadingKeys)[std::string(Engine::Type::Of<T>().Name())] = loadingKey;
        m_initialiser.AddSingleton<Base>(manager, std::move(callbacks));
    }

    SingletonDependencyInitialiser& m_initialiser;
};

// Everybody who has to know who plays.
void TellOfAccount(const LiveServices& live, const OnlineServiceManager& account)
{
    const std::int64_t id = account.OrvaneUser()->m_orvaneId;
    Core::Log::Info(LogID::CORE, "Orvane ID: {0}", id);
    live.m_advertising.SetOrvaneId(id);
    live.m_analytics.SetOrvaneId(id);
    Engine::CrashReporter& crashes = Engine::CrashReporter::Current();
    crashes.SetUserId(std::to_string(id));
    crashes.SetKey("Orvane ID", std::to_string(id));
}

// Before anything looks at how long the player has to wait. An answer that comes later counts from then on.
Engine::Task<bool> AskForTime(Orvane::OrvaneManager& orvane)
{
    constexpr double Patience = 5; // Of the player, who looks at the loading screen.

    const Engine::Task<> asking = orvane.GetService<Orvane::TimeService>()->Synchronise(false);
    co_await Engine::Until([&asking] { return asking.IsComplete(); }, Patience);
    co_return true;
}

void TellOfConsent(const LiveServices& live)
{
    const Consent consent = live.m_consent.GetConsent();
    live.m_analytics.SetConsent(consent);
}

} // namespace

std::string RiroSingletonInitialiser::LoadingKeyOf(const std::string& initialiser)
{
    const auto found = s_loadingKeys->find(initialiser);
    return found != s_loadingKeys->end() ? found->second : "";
}

void RiroSingletonInitialiser::OnSetupInitialiser(SingletonDependencyInitialiser& initialiser)
{
    const GameManagers& game = *m_managers;
    const LiveServices& live = game.m_live;
    const Registrations start{initialiser};
    if (game.m_orvane)
    {
        start.Add(*game.m_orvane, "LOADING_ORVANE");
        start.Add(*game.m_account, "LOADING_ORVANE");
        start.Add(*game.m_inbox, "LOADING_ORVANE");
        start.Add(*game.m_offers, "LOADING_DATA");
        initialiser.AddCallback(
            OnOrvaneReady,
            [&game](OnlineServiceManager& signedIn)
            {
                TellOfAccount(game.m_live, signedIn);
                game.m_live.m_consent.SetBackEnd(*game.m_orvane);
                game.m_live.m_cloudSave.SetBackEnd(*game.m_orvane);
                return AskForTime(*game.m_orvane);
            });
    }
    else
        initialiser.AddCallback(OnOrvaneReady, [] { return CompletedTask(true); });
    start.Add(game.m_audio, "LOADING_AUDIO");
    if (game.m_orvane)
    {
        RemoteConfigManager::Instance().m_enabled = true;
        start.Add<IRemoteConfig>(RemoteConfigManager::Instance(), "LOADING_DATA", {OnOrvaneReady});
    }
    else
        start.Add<IRemoteConfig>(BuiltInConfig::Instance(), "LOADING_DATA");
    start.Add(game.m_balancing, "LOADING_DATA");
    start.Add(game.m_economy.m_levels, "LOADING_DATA");
    start.Add(game.m_economy.m_chests, "LOADING_PROFILE");
    start.Add(game.m_course, "LOADING_PROFILE");
    start.Add(game.m_newUsers, "LOADING_PROFILE");
    start.Add(RIROAssetBundleManager::Instance(), "LOADING_BUNDLES");
    start.Add(game.m_bots, "LOADING_BOTS");
    start.Add(game.m_visuals, "LOADING_CUSTOMISATIONS");
    start.Add(game.m_links, "LOADING_LINKING");
    start.Add(live.m_notifications, "LOADING_NOTIFICATIONS");
    start.Add(live.m_cloudSave, "LOADING_CLOUD", {OnOrvaneReady});
    start.Add(live.m_consent, "LOADING_CONSENT", {OnOrvaneReady});
    initialiser.AddCallback(
        OnConsentReady,
        [&live](RIROConsentManager&)
        {
            TellOfConsent(live);
            return CompletedTask(true);
        });
    start.Add(live.m_advertising, "LOADING_ADS", {OnOrvaneReady, OnConsentReady});
    start.Add(live.m_analytics, "LOADING_ANX", {OnOrvaneReady, OnConsentReady});
}

} // namespace Game
