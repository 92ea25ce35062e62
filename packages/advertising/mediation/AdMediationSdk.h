#pragma once

#include "packages/advertising/Adverts.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Adverts
{

// What the phone's part tells of its adverts, on the main thread and in a later frame than it was asked.
class AdMediationListener
{
public:
    struct Error
    {
        int m_code = 0;
        std::string m_description;
    };
    struct Placement
    {
        std::string m_name;
        std::string m_rewardName = {}; // Of videos.
        int m_rewardAmount = 0;
    };
    // An advert was seen, and is paid for.
    struct Impression
    {
        std::string m_adUnit; // "rewarded_video", "interstitial" or "banner".
        std::string m_placement;
        std::string m_adNetwork;
        std::string m_instanceName;
        std::optional<double> m_revenue; // In dollars.
    };

    virtual void OnInitialised(bool succeeded) = 0;
    virtual void OnImpression(const Impression& impression) = 0;

    virtual void OnInterstitialReady() = 0;
    virtual void OnInterstitialLoadFailed(const Error& error) = 0;
    virtual void OnInterstitialOpened() = 0;
    virtual void OnInterstitialShowFailed(const Error& error) = 0;
    virtual void OnInterstitialClosed() = 0;

    virtual void OnVideoAvailabilityChanged(bool areAvailable) = 0;
    virtual void OnVideoOpened() = 0;
    virtual void OnVideoShowFailed(const Error& error) = 0;
    // These two come in either order; without a reward, the player has skipped it.
    virtual void OnVideoRewarded(const Placement& placement) = 0;
    virtual void OnVideoClosed() = 0;

    virtual void OnBannerDisplayed() = 0;
    virtual void OnBannerFailed(const Error& error) = 0; // To load or to show.

protected:
    ~AdMediationListener() = default;
};

// The part of the phone that asks many networks for adverts, and shows the best.
class AdMediationSdk
{
public:
    AdMediationSdk() = default;
    AdMediationSdk(const AdMediationSdk&) = delete;
    AdMediationSdk& operator=(const AdMediationSdk&) = delete;
    virtual ~AdMediationSdk() = default;

    virtual void SetUserId(const std::string& userId) = 0;
    virtual void SetConsent(bool consented) = 0;
    virtual void SetMetaData(std::string_view key, std::string_view value) = 0;

    // The listener hears of all that comes from now on, in place of any former one.
    virtual void
    Initialise(const std::string& appKey, const std::vector<AdUnit>& adUnits, AdMediationListener& listener) = 0;
    virtual void SetPaused(bool paused) = 0;

    // Whether the player has seen as many as they may for now.
    virtual bool IsPlacementCapped(AdUnit adUnit, const std::string& placement) const = 0;

    virtual void LoadInterstitial() = 0;
    virtual void ShowInterstitial(const std::string& placement) = 0;

    // Videos load by themselves.
    virtual std::optional<AdMediationListener::Placement> FindVideoPlacement(const std::string& name) const = 0;
    virtual void ShowVideo(const std::string& placement) = 0;

    struct BannerRequest
    {
        std::string m_adUnitId;
        Banner::AdPosition m_position;
        Banner::AdSize m_size;
        std::string m_placement;
    };
    // There is one banner. It shows as soon as it has loaded.
    virtual void LoadBanner(const BannerRequest& request) = 0;
    virtual void SetBannerVisible(bool isVisible) = 0;
    virtual void DestroyBanner() = 0;

    // A screen for developers, which tries whether adverts come.
    virtual void LaunchTestSuite() = 0;
};

} // namespace Adverts
