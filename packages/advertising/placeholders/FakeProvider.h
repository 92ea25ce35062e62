#pragma once

#include "packages/advertising/AdvertisingProvider.h"
#include "packages/advertising/placeholders/FakeViews.h"

#include <map>
#include <set>

namespace Adverts
{

// Serves placeholders, so that all that the game does with adverts can be tried without a network: whoever watches one
// says how it ends. There is always one, and the offerwall's credits are kept in the preferences.
class FakeProvider : public AdvertisingProvider
{
public:
    struct Settings
    {
        std::set<AdUnit> m_enabledAdUnits = {
            AdUnit::Interstitial, AdUnit::RewardedVideo, AdUnit::OfferWall, AdUnit::Banner};
        // At least, and less than, so many seconds.
        std::pair<int, int> m_interstitialDuration = {5, 10};
        std::pair<int, int> m_videoDuration = {20, 30};
    };

    FakeProvider() = default;
    explicit FakeProvider(Settings settings) : m_settings(std::move(settings)) {}

    std::string Name() const override { return "Fake"; }
    bool IsAdUnitEnabled(AdUnit adUnit) const override { return m_settings.m_enabledAdUnits.contains(adUnit); }

    void SetUserId(const std::string& /*userId*/) override {}
    void SetConsentedToPersonalisedAds(bool /*consented*/) override {}
    void SetDoNotSell(bool /*doNotSell*/) override {}

    void StartSession() override { VideoReady.Raise(IsAdUnitEnabled(AdUnit::RewardedVideo)); }
    void EndSession() override {}

    Banner* LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId) override;
    Banner* GetExistingBanner() override { return m_banner.get(); }
    void DestroyBanner() override;

    CacheAdResponse CacheInterstitial(const std::string& placementId) override;
    bool IsInterstitialReady(const std::string& /*placementId*/) override
    {
        return IsAdUnitEnabled(AdUnit::Interstitial);
    }
    std::shared_ptr<Interstitial> GetInterstitial(const std::string& placementId) override;

    bool IsVideoAvailable(const std::string& /*placementId*/) override
    {
        return IsAdUnitEnabled(AdUnit::RewardedVideo);
    }
    std::shared_ptr<Video> GetVideo(const std::string& placementId) override;

    Offerwall* GetOfferwall(const std::string& placementId) override;

private:
    Settings m_settings;
    std::unique_ptr<Banner> m_banner;
    // By placement.
    std::map<std::string, std::shared_ptr<Interstitial>> m_interstitials;
    std::map<std::string, std::shared_ptr<Video>> m_videos;
    std::map<std::string, std::unique_ptr<Offerwall>> m_offerwalls;
};

} // namespace Adverts
