#include "packages/advertising/mediation/AdMediationProvider.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/UntilAnswered.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/time/Clock.h"
#include "packages/advertising/LogID.h"
#include "packages/core/logging/Log.h"

#include <algorithm>

namespace Adverts
{

using Core::Log;

namespace
{

constexpr double RATE_LIMIT_SECONDS = 5; // Between two requests for an interstitial.
constexpr double LOADING_SECONDS = 30;
constexpr double OPENING_SECONDS = 8;
constexpr double CLOSING_SECONDS = 8; // Once the person is back.
constexpr auto ErrorsThatEndAllVideos = std::to_array({509, 520}); // There are none to show any more.

// So that crash reports tell of the adverts before.
void LeaveBreadcrumb(std::string text, const AdMediationListener::Error* error = nullptr)
{
    if (error)
        text += Engine::Format(", error:{0}-{1}", error->m_code, error->m_description);
    Log::Verbose(LogID::AD_MEDIATION, text);
    Engine::CrashReporter::Current().Log(text);
}

void LeaveBreadcrumb(const Video& video, const AdMediationListener::Error* error = nullptr)
{
    LeaveBreadcrumb(
        Engine::Format(
            "VIDEO|{0} - state:{1}, rewardState:{2}", video.PlacementId(), video.State(), video.m_rewardUserState),
        error);
}

} // namespace

// ---- Sessions ------------------------------------------------------------------------------------------------------

void AdMediationProvider::StartSession()
{
    if (!m_initialised)
    {
        m_initialised = true;
        m_sdk.Initialise(m_settings.m_appKey, m_settings.m_adFormatsToInitialise, *this);
    }
    m_sdk.SetPaused(false);
}

void AdMediationProvider::OnInitialised(bool succeeded)
{
    if (!succeeded)
        Log::Error(LogID::AD_MEDIATION, "The mediation can't start, so there are no adverts");
    m_sdkInitialised = true;
}

void AdMediationProvider::OnImpression(const Impression& impression)
{
    const std::string_view kind = impression.m_adUnit == "banner"         ? "BANNER"
                                  : impression.m_adUnit == "interstitial" ? "INTERSTITIAL"
                                                                          : "VIDEO";
    LeaveBreadcrumb(Engine::Format(
        "{0}|{1} - state:AdImpression, adNetwork:{2}", kind, impression.m_placement, impression.m_adNetwork));
    ImpressionReady.Raise(impression);
}

bool AdMediationProvider::IsAdUnitEnabled(AdUnit adUnit) const
{
    return std::ranges::count(m_settings.m_adFormatsToInitialise, adUnit) > 0;
}

// Whoever waits for an advert to end would wait for good when the network forgets to tell.
Engine::Task<>
AdMediationProvider::EndInAnyCase(std::shared_ptr<Interstitial> advert, OnFailed onFailed, OnClosed onClosed)
{
    const auto hasEnded = [advert] { return advert->HasEnded(); };
    co_await Engine::Until([&] { return advert->m_hasOpened || hasEnded(); }, OPENING_SECONDS);
    if (!advert->m_hasOpened && !hasEnded())
        (this->*onFailed)({0, "It doesn't open"});
    else if (!co_await Engine::UntilAnswered(hasEnded, CLOSING_SECONDS))
        (this->*onClosed)();
}

// ---- Banner --------------------------------------------------------------------------------------------------------

class AdMediationProvider::AdMediationBanner : public Banner
{
public:
    AdMediationBanner(AdMediationSdk& sdk, const AdMediationSdk::BannerRequest& request, const Engine::Event<>& changed)
        : Banner(request.m_position, request.m_size),
          m_sdk(sdk),
          m_placement(request.m_placement),
          m_changed(changed)
    {
        EnterState(AdState::Loading);
        sdk.LoadBanner(request);
    }

    void Show() override { m_sdk.SetBannerVisible(true); }
    void Hide() override
    {
        m_sdk.SetBannerVisible(false);
        EnterState(AdState::Hidden);
    }

    void EnterState(AdState state, const Error* error = nullptr)
    {
        m_state = state;
        LeaveBreadcrumb(Engine::Format("BANNER|{0} - state:{1}", m_placement, state), error);
        m_changed.Raise();
    }

private:
    AdMediationSdk& m_sdk;
    const std::string m_placement;
    const Engine::Event<>& m_changed;
};

AdMediationProvider::AdMediationProvider(AdMediationSdk& sdk, AdMediationSettings settings)
    : m_sdk(sdk),
      m_settings(std::move(settings))
{
}
AdMediationProvider::~AdMediationProvider() = default;

Banner*
AdMediationProvider::LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId)
{
    if (!IsAdUnitEnabled(AdUnit::Banner) || !m_sdkInitialised)
        return nullptr;
    const std::string placement = placementId.empty() ? DEFAULT_PLACEMENT_BANNER : placementId;
    if (!m_banner && !m_sdk.IsPlacementCapped(AdUnit::Banner, placement))
        m_banner = std::make_unique<AdMediationBanner>(
            m_sdk, AdMediationSdk::BannerRequest{m_settings.m_bannerAdUnitId, position, size, placement},
            BannerChanged);
    return m_banner.get();
}

Banner* AdMediationProvider::GetExistingBanner()
{
    return m_banner.get();
}

void AdMediationProvider::DestroyBanner()
{
    if (!m_banner)
        return;
    m_sdk.DestroyBanner();
    m_banner.reset();
    BannerChanged.Raise();
}

void AdMediationProvider::OnBannerDisplayed()
{
    if (m_banner)
        m_banner->EnterState(Banner::AdState::Showing);
}

void AdMediationProvider::OnBannerFailed(const Error& error)
{
    if (m_banner)
        m_banner->EnterState(Banner::AdState::Invalid, &error);
}

// ---- Interstitials -------------------------------------------------------------------------------------------------

CacheAdResponse AdMediationProvider::CacheInterstitial(const std::string& placementId)
{
    if (!IsAdUnitEnabled(AdUnit::Interstitial) || placementId.empty())
        return CacheAdResponse::NotSupported;
    if (IsInterstitialReady(placementId))
        return CacheAdResponse::AdAlreadyCached;
    using enum InterstitialState;
    constexpr auto MayLoad = std::to_array({None, AdLoadFailed, AdShowFailed, AdClosed});
    const double sinceLast = Engine::Clock::Current().RealtimeSinceStartup() - m_interstitialLastCacheTime;
    const bool hasFailed = m_interstitialState == AdLoad && sinceLast >= LOADING_SECONDS; // Without an answer.
    if ((std::ranges::count(MayLoad, m_interstitialState) == 0 && !hasFailed) || sinceLast < RATE_LIMIT_SECONDS)
        return CacheAdResponse::RequestStillInProgress;
    m_interstitialLastCacheTime = Engine::Clock::Current().RealtimeSinceStartup();
    EnterState(AdLoad);
    m_sdk.LoadInterstitial();
    return CacheAdResponse::SendingRequest;
}

bool AdMediationProvider::IsInterstitialReady(const std::string& placementId)
{
    return m_interstitialState == InterstitialState::AdReady &&
           !m_sdk.IsPlacementCapped(AdUnit::Interstitial, placementId);
}

std::shared_ptr<Interstitial> AdMediationProvider::GetInterstitial(const std::string& placementId)
{
    if (!IsInterstitialReady(placementId))
        return nullptr;
    m_interstitial = std::make_shared<Interstitial>(
        placementId,
        [this](const std::string& placement)
        {
            EnterState(InterstitialState::AdShow);
            m_sdk.ShowInterstitial(placement);
            EndInAnyCase(
                m_interstitial, &AdMediationProvider::OnInterstitialShowFailed,
                &AdMediationProvider::OnInterstitialClosed)
                .Forget();
        });
    return m_interstitial;
}

void AdMediationProvider::EnterState(InterstitialState state, const Error* error)
{
    m_interstitialState = state;
    const std::string placement = m_interstitial ? m_interstitial->PlacementId() : "null";
    LeaveBreadcrumb(Engine::Format("INTERSTITIAL|{0} - state:{1}", placement, state), error);
}

void AdMediationProvider::OnInterstitialReady()
{
    EnterState(InterstitialState::AdReady);
    InterstitialReady.Raise();
}

void AdMediationProvider::OnInterstitialLoadFailed(const Error& error)
{
    EnterState(InterstitialState::AdLoadFailed, &error);
}

// An advert that takes too long counts as failed. What is still heard of it doesn't concern the next one.

void AdMediationProvider::OnInterstitialOpened()
{
    if (!m_interstitial)
        return;
    EnterState(InterstitialState::AdOpened);
    m_interstitial->m_hasOpened = true;
}

void AdMediationProvider::OnInterstitialShowFailed(const Error& error)
{
    EndInterstitial(InterstitialState::AdShowFailed, Interstitial::AdState::Invalid, &error);
}

void AdMediationProvider::OnInterstitialClosed()
{
    EndInterstitial(InterstitialState::AdClosed, Interstitial::AdState::Shown);
}

void AdMediationProvider::EndInterstitial(InterstitialState state, Interstitial::AdState ending, const Error* error)
{
    if (!m_interstitial)
        return;
    EnterState(state, error);
    std::exchange(m_interstitial, nullptr)->SetState(ending);
}

// ---- Rewarded videos -----------------------------------------------------------------------------------------------

std::optional<std::string> AdMediationProvider::ResolveVideoPlacement(const std::string& placementId) const
{
    if (!m_isVideoAvailable || !IsAdUnitEnabled(AdUnit::RewardedVideo))
        return std::nullopt;
    auto placement = m_sdk.FindVideoPlacement(placementId);
    if (!placement)
        placement = m_sdk.FindVideoPlacement(DEFAULT_PLACEMENT_VIDEO);
    if (!placement || m_sdk.IsPlacementCapped(AdUnit::RewardedVideo, placement->m_name))
        return std::nullopt;
    return placement->m_name;
}

bool AdMediationProvider::IsVideoAvailable(const std::string& placementId)
{
    return ResolveVideoPlacement(placementId).has_value();
}

std::shared_ptr<Video> AdMediationProvider::GetVideo(const std::string& placementId)
{
    const std::optional<std::string> placement = ResolveVideoPlacement(placementId);
    if (!placement)
        return nullptr;
    std::shared_ptr<Video>& video = m_activeVideos[*placement];
    if (!video || video->State() != Video::AdState::Ready)
        video = std::make_shared<Video>(
            *placement,
            [this](const std::string& shown)
            {
                m_sdk.ShowVideo(shown);
                EndInAnyCase(
                    m_activeVideos[shown], &AdMediationProvider::OnVideoShowFailed, &AdMediationProvider::OnVideoClosed)
                    .Forget();
            });
    LeaveBreadcrumb(*video);
    return video;
}

void AdMediationProvider::OnVideoAvailabilityChanged(bool areAvailable)
{
    LeaveBreadcrumb(Engine::Format("VIDEO| - isAvailable:{0}", areAvailable));
    m_isVideoAvailable = areAvailable;
    VideoReady.Raise(areAvailable);
}

void AdMediationProvider::OnVideoOpened()
{
    for (const auto& [placement, video] : m_activeVideos)
        video->m_hasOpened |= video->State() == Video::AdState::Showing;
}

void AdMediationProvider::OnVideoRewarded(const Placement& placement)
{
    // It may have closed already.
    if (const auto found = m_activeVideos.find(placement.m_name); found != m_activeVideos.end())
    {
        found->second->m_rewardUserState = Video::RewardState::Reward;
        LeaveBreadcrumb(*found->second);
    }
    RewardedVideoRewarded.Raise({placement.m_name, placement.m_rewardName, placement.m_rewardAmount});
}

void AdMediationProvider::OnVideoClosed()
{
    for (const auto& [placement, video] : m_activeVideos)
        if (video->State() == Video::AdState::Showing)
        {
            video->SetState(Video::AdState::Shown);
            LeaveBreadcrumb(*video);
        }
}

void AdMediationProvider::OnVideoShowFailed(const Error& error)
{
    const bool endsAll = std::ranges::count(ErrorsThatEndAllVideos, error.m_code) > 0;
    std::erase_if(
        m_activeVideos,
        [&](const auto& entry)
        {
            Video& video = *entry.second;
            if (!endsAll && video.State() != Video::AdState::Showing)
                return false;
            video.SetState(Video::AdState::Invalid);
            LeaveBreadcrumb(video, &error);
            return true;
        });
}

} // namespace Adverts
