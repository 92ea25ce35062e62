#pragma once

#include "engine/events/Event.h"
#include "packages/advertising/Adverts.h"

namespace Adverts
{

// What came of asking for an advert, the best answer first.
enum class CacheAdResponse
{
    SendingRequest,
    AdAlreadyCached,
    RequestStillInProgress, // Or none may be asked for yet.
    NotSupported
};
constexpr auto EnumNames(CacheAdResponse)
{
    return Engine::NamesBetween<CacheAdResponse::SendingRequest, CacheAdResponse::NotSupported>();
}

struct Reward
{
    std::string m_placementId;
    std::string m_rewardId;
    int m_rewardAmount = 0;
};

// Where adverts come from. A provider hears of the player and of what they allow before its first session.
class AdvertisingProvider
{
public:
    AdvertisingProvider() = default;
    AdvertisingProvider(const AdvertisingProvider&) = delete;
    AdvertisingProvider& operator=(const AdvertisingProvider&) = delete;
    virtual ~AdvertisingProvider() = default;

    virtual std::string Name() const = 0;
    virtual bool IsAdUnitEnabled(AdUnit adUnit) const = 0;

    virtual void SetUserId(const std::string& userId) = 0;
    virtual void SetConsentedToPersonalisedAds(bool consented) = 0;
    virtual void SetDoNotSell(bool doNotSell) = 0;

    // Whenever the game comes to the front, and leaves it.
    virtual void StartSession() = 0;
    virtual void EndSession() = 0;

    // The banner that there is, or a new one; null when there can be none.
    virtual Banner* LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId) = 0;
    virtual Banner* GetExistingBanner() = 0;
    virtual void DestroyBanner() = 0;

    virtual CacheAdResponse CacheInterstitial(const std::string& placementId) = 0;
    virtual bool IsInterstitialReady(const std::string& placementId) = 0;
    // Null when none is ready.
    virtual std::shared_ptr<Interstitial> GetInterstitial(const std::string& placementId) = 0;

    // Videos load by themselves.
    virtual bool IsVideoAvailable(const std::string& placementId) = 0;
    virtual std::shared_ptr<Video> GetVideo(const std::string& placementId) = 0;

    // Null when there is none for the placement.
    virtual Offerwall* GetOfferwall(const std::string& /*placementId*/) { return nullptr; }

    Engine::Event<> BannerChanged; // It shows or hides.
    Engine::Event<> InterstitialReady;
    Engine::Event<bool> VideoReady; // With whether there are any now.
    Engine::Event<const Reward&> RewardedVideoRewarded;
    Engine::Event<> OfferwallOpened;
    Engine::Event<> OfferwallClosed;
    Engine::Event<int, int> OfferwallAdCredited; // With the credits that came, and all there are.
};

} // namespace Adverts
