#pragma once

#include "engine/async/Task.h"
#include "packages/advertising/AdvertisingProvider.h"
#include "packages/advertising/mediation/AdMediationSdk.h"

#include <limits>
#include <map>

namespace Adverts
{

struct AdMediationSettings
{
    std::string m_appKey = {};
    std::vector<AdUnit> m_adFormatsToInitialise = {AdUnit::RewardedVideo};
    std::string m_bannerAdUnitId = {};
};

// Serves real adverts. The phone's part of it starts with the first session, when the player's consent is known.
class AdMediationProvider : public AdvertisingProvider, private AdMediationListener
{
public:
    static constexpr const char* DEFAULT_PLACEMENT_VIDEO = "DefaultRewardedVideo";
    static constexpr const char* DEFAULT_PLACEMENT_INTERSTITIAL = "DefaultInterstitial";
    static constexpr const char* DEFAULT_PLACEMENT_BANNER = "DefaultBanner";

    // The phone's part has to outlive it.
    AdMediationProvider(AdMediationSdk& sdk, AdMediationSettings settings);
    ~AdMediationProvider() override;

    // Also when its start has failed: then there are no adverts.
    bool SdkInitialised() const { return m_sdkInitialised; }

    std::string Name() const override { return "AdMediation"; }
    bool IsAdUnitEnabled(AdUnit adUnit) const override;

    void SetUserId(const std::string& userId) override { m_sdk.SetUserId(userId); }
    void SetConsentedToPersonalisedAds(bool consented) override { m_sdk.SetConsent(consented); }
    void SetDoNotSell(bool doNotSell) override { m_sdk.SetMetaData("do_not_sell", doNotSell ? "true" : "false"); }

    void StartSession() override;
    void EndSession() override { m_sdk.SetPaused(true); }

    Banner* LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId) override;
    Banner* GetExistingBanner() override;
    void DestroyBanner() override;

    CacheAdResponse CacheInterstitial(const std::string& placementId) override;
    bool IsInterstitialReady(const std::string& placementId) override;
    std::shared_ptr<Interstitial> GetInterstitial(const std::string& placementId) override;

    bool IsVideoAvailable(const std::string& placementId) override;
    std::shared_ptr<Video> GetVideo(const std::string& placementId) override;

    void LaunchTestSuite() { m_sdk.LaunchTestSuite(); }

    Engine::Event<const Impression&> ImpressionReady; // Of any advert.

private:
    class AdMediationBanner;

    enum class InterstitialState
    {
        None,
        AdLoad,
        AdLoadFailed,
        AdReady,
        AdShow,
        AdOpened,
        AdShowFailed,
        AdClosed
    };
    friend constexpr auto EnumNames(InterstitialState)
    {
        return Engine::NamesBetween<InterstitialState::None, InterstitialState::AdClosed>();
    }

    void OnInitialised(bool succeeded) override;
    void OnImpression(const Impression& impression) override;
    void OnInterstitialReady() override;
    void OnInterstitialLoadFailed(const Error& error) override;
    void OnInterstitialOpened() override;
    void OnInterstitialShowFailed(const Error& error) override;
    void OnInterstitialClosed() override;
    void OnVideoAvailabilityChanged(bool areAvailable) override;
    void OnVideoOpened() override;
    void OnVideoShowFailed(const Error& error) override;
    void OnVideoRewarded(const Placement& placement) override;
    void OnVideoClosed() override;
    void OnBannerDisplayed() override;
    void OnBannerFailed(const Error& error) override;

    void EnterState(InterstitialState state, const Error* error = nullptr);
    using OnFailed = void (AdMediationProvider::*)(const Error& error);
    using OnClosed = void (AdMediationProvider::*)();
    Engine::Task<> EndInAnyCase(std::shared_ptr<Interstitial> advert, OnFailed onFailed, OnClosed onClosed);
    void EndInterstitial(InterstitialState state, Interstitial::AdState ending, const Error* error = nullptr);
    std::optional<std::string> ResolveVideoPlacement(const std::string& placementId) const;

    AdMediationSdk& m_sdk;
    AdMediationSettings m_settings;
    bool m_initialised = false;
    bool m_sdkInitialised = false;

    std::unique_ptr<AdMediationBanner> m_banner;

    InterstitialState m_interstitialState = InterstitialState::None;
    double m_interstitialLastCacheTime = std::numeric_limits<double>::lowest();
    std::shared_ptr<Interstitial> m_interstitial;

    bool m_isVideoAvailable = false;
    std::map<std::string, std::shared_ptr<Video>> m_activeVideos; // By placement.
};

} // namespace Adverts
