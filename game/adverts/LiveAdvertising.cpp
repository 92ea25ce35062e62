#include "game/adverts/LiveAdvertising.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"
#include "game/audio/AudioManager.h"
#include "packages/advertising/mediation/AdMediationProvider.h"
#include "packages/ui/safearea/ScreenSafeAreaChecker.h"

namespace Game
{

using Adverts::AdMediationProvider;
using Adverts::Banner;
using Adverts::Video;
using Engine::Task;

namespace
{

// In seconds.
constexpr double IVI_GRACE_TIME = 15; // Who has seen so much of a video has watched it, whatever the network says.
constexpr double LateRewardWait = 2;

double Now()
{
    return Engine::Clock::Current().RealtimeSinceStartup();
}

} // namespace

LiveAdvertising::LiveAdvertising(Adverts::Advertising& advertising, RIROAnalytics& analytics)
    : m_advertising(advertising),
      m_analytics(analytics)
{
    m_advertising.VideoReady.Add([this](bool isReady)
                                 { m_state = isReady ? VideoState::Available : VideoState::NoFill; });
    m_advertising.BannerChanged.Add([this] { KeepClearOfBanner(); });
    if (auto* mediation = m_advertising.GetProvider<AdMediationProvider>())
        mediation->ImpressionReady.Add([this](const auto& impression) { m_analytics.AdImpression(impression); });
}

// ---- From the start on ---------------------------------------------------------------------------------------------

Task<bool> LiveAdvertising::Initialise(AudioManager& audio)
{
    m_audio = &audio;
    if (m_state == VideoState::None)
    {
        m_state = VideoState::Initialising;
        StartAdverts().Forget();
    }
    return Engine::CompletedTask(true);
}

Task<> LiveAdvertising::StartAdverts()
{
    m_advertising.StartSession();
    if (const auto* mediation = m_advertising.GetProvider<AdMediationProvider>())
        co_await Engine::Until([mediation] { return mediation->SdkInitialised(); });
    Cache(AdMediationProvider::DEFAULT_PLACEMENT_INTERSTITIAL);
    if (m_adsEnabled)
        m_advertising.LoadBanner(Banner::AdPosition::Top, Banner::AdSize::Size_320x50);
}

void LiveAdvertising::DisableAds()
{
    m_adsEnabled = false;
    m_advertising.DestroyBanner();
}

void LiveAdvertising::KeepClearOfBanner() const
{
    UI::SafeAreaEdges covered;
    const Banner* banner = m_advertising.GetExistingBanner();
    if (banner && banner->State() == Banner::AdState::Showing)
    {
        const bool isTop = banner->Position() == Banner::AdPosition::Top;
        (isTop ? covered.m_topOffset : covered.m_bottomOffset) = Banner::SizeInPoints(banner->Size()).y;
    }
    UI::ScreenSafeAreaChecker::Current().SetCovered(covered);
}

// ---- Full screens --------------------------------------------------------------------------------------------------

Task<double> LiveAdvertising::Show(std::shared_ptr<Adverts::Interstitial> advert, std::string adPurpose)
{
    m_audio->TempMuteAll(true);
    m_analytics.AdTrackingStart(adPurpose);
    const double start = Now();
    advert->Show();
    co_await Engine::Until([&advert] { return advert->HasEnded(); });
    m_audio->TempMuteAll(false);
    co_return Now() - start;
}

void LiveAdvertising::Cache(std::string_view placementId)
{
    const std::string placement(placementId);
    if (m_adsEnabled && !m_advertising.IsInterstitialReady(placement))
        m_advertising.CacheInterstitial(placement);
}

Task<> LiveAdvertising::Play(std::string_view adPurpose, std::string_view placementId)
{
    const std::string purpose(adPurpose);
    if (!m_adsEnabled || m_isInterstitialActive)
        co_return;
    const auto interstitial = m_advertising.GetInterstitial(std::string(placementId));
    if (!interstitial)
        co_return;
    m_isInterstitialActive = true;
    const double seconds = co_await Show(interstitial, purpose);
    m_analytics.AdTrackingEnd(purpose, false, int(seconds));
    m_isInterstitialActive = false;
    Cache(AdMediationProvider::DEFAULT_PLACEMENT_INTERSTITIAL);
}

Task<bool> LiveAdvertising::PlayVideo(std::string_view adPurpose, std::string_view placement)
{
    const std::string purpose(adPurpose);
    const std::shared_ptr<Video> video = m_advertising.GetVideo(std::string(placement));
    if (!video)
        co_return false;
    const double seconds = co_await Show(video, purpose);

    const auto isSettled = [&]
    {
        return video->m_rewardUserState != Video::RewardState::Undetermined ||
               video->State() != Video::AdState::Shown || seconds > IVI_GRACE_TIME;
    };
    co_await Engine::Until(isSettled, LateRewardWait);
    const bool isWatched = video->m_rewardUserState == Video::RewardState::Reward ||
                           (video->m_rewardUserState == Video::RewardState::Undetermined &&
                            video->State() == Video::AdState::Shown && seconds > IVI_GRACE_TIME);
    const bool wasSkipped = !isWatched && video->State() == Video::AdState::Shown; // Others have failed.
    m_analytics.AdTrackingEnd(purpose, wasSkipped, int(seconds));
    co_return isWatched;
}

} // namespace Game
