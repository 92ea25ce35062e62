#pragma once

#include "packages/advertising/AdvertisingProvider.h"

#include <optional>
#include <vector>

namespace Adverts
{

// The game's one way to adverts, whoever provides them. The first provider that has something serves it.
//
// What is known of the player before the first session, the providers learn before theirs; what changes later, at once.
// It has to outlive the application.
class Advertising
{
public:
    using Providers = std::vector<std::unique_ptr<AdvertisingProvider>>;
    explicit Advertising(Providers providers);

    void SetUserId(std::string userId);
    void SetConsentedToPersonalisedAds(bool consented);
    void SetDoNotSell(bool doNotSell);

    // From now on, sessions end and begin as the game leaves the front and comes back.
    void StartSession();

    bool IsAdUnitEnabled(AdUnit adUnit) const;

    Banner* LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId = {});
    Banner* GetExistingBanner();
    void DestroyBanner();

    CacheAdResponse CacheInterstitial(const std::string& placementId);
    bool IsInterstitialReady(const std::string& placementId);
    std::shared_ptr<Interstitial> GetInterstitial(const std::string& placementId);

    bool IsVideoAvailable(const std::string& placementId);
    std::shared_ptr<Video> GetVideo(const std::string& placementId);

    Offerwall* GetOfferwall(const std::string& placementId = {});

    // The first provider of that class, or null.
    template<class T>
    T* GetProvider() const
    {
        for (const auto& provider : m_providers)
            if (T* match = dynamic_cast<T*>(provider.get()))
                return match;
        return nullptr;
    }

    Engine::Event<> BannerChanged;
    Engine::Event<> InterstitialReady;
    Engine::Event<bool> VideoReady;
    Engine::Event<const Reward&> RewardedVideoRewarded;
    Engine::Event<> OfferwallOpened;
    Engine::Event<> OfferwallClosed;
    Engine::Event<int, int> OfferwallAdCredited;

private:
    void Initialise();
    void OnPaused(bool paused);

    Providers m_providers;
    bool m_isInitialised = false;
    std::string m_userId;
    std::optional<bool> m_userConsentedToPersonalisedAds;
    std::optional<bool> m_userSetDoNotSell;
};

} // namespace Adverts
