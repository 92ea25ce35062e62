/*
 * Plays an advert network that reports to a listener. Initialise has to come first, since it sets
 * the listener that the answers to later calls use. Loading and showing put a question to
 * m_answers, and its answer either reports a failure or goes on to the advert. Full-screen adverts
 * run as coroutines over m_view, while a banner is an object that stays until it is destroyed.
 * What the person allows is kept in m_knowledge and weighed anew at each request to load.
 */
#include "services/phone/adverts/AdNetwork.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/objects/GameObject.h"
#include "engine/text/Format.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

using Adverts::AdMediationListener;
using Engine::Task;

namespace
{

constexpr float InterstitialSeconds = 5;
constexpr float VideoSeconds = 20;
constexpr float LateRewardSeconds = 0.5F;

// The only placement that FindVideoPlacement knows. PlayVideo pays this one whatever placement it
// was started with.
const AdMediationListener::Placement PayingPlacement{"DefaultRewardedVideo", "Reward", 1};

} // namespace

// ---- What the person allows ----------------------------------------------------------------------------------------

void AdNetwork::SetMetaData(std::string_view key, std::string_view value)
{
    m_knowledge.m_metaData[std::string(key)] = value;
}

void AdNetwork::SetDataProcessingOptions(const std::vector<std::string>& options, int /*country*/, int /*state*/)
{
    m_knowledge.m_dataProcessingOptions = options;
}

void AdNetwork::Request(Question question, std::function<void(bool works)> answer)
{
    // Consent that was never given counts as refused, and "do_not_sell" set to "true" outweighs a
    // consent. As this is worked out for each request, the advertising id disappears with the
    // first request after a consent is withdrawn.
    const bool isPersonal = m_knowledge.m_consented.value_or(false) && m_knowledge.m_metaData["do_not_sell"] != "true";
    m_knowledge.m_advertisingId = isPersonal ? Engine::Device::Current().m_advertisingIdentifier : "";
    m_answers.Give(question, std::move(answer));
}

// ---- Adverts -------------------------------------------------------------------------------------------------------

void AdNetwork::Initialise(
    const std::string& /*appKey*/, const std::vector<Adverts::AdUnit>& /*adUnits*/, AdMediationListener& listener)
{
    // Set before the question is put, since the answer uses it. Only the address is kept, so the
    // listener has to outlive the answers and adverts under way.
    m_listener = &listener;
    m_answers.Give(
        Question::AdvertsStart,
        [this](bool works)
        {
            m_listener->OnInitialised(works);
            // Videos have no load call here: the listener hears whether there are any after a
            // start that worked, and nothing about them after one that failed.
            if (works)
                Request(Question::Adverts, [this](bool areThere) { m_listener->OnVideoAvailabilityChanged(areThere); });
        });
}

void AdNetwork::LoadInterstitial()
{
    Request(
        Question::Adverts,
        [this](bool works) {
            works ? m_listener->OnInterstitialReady() : m_listener->OnInterstitialLoadFailed({509, "No fill"});
        });
}

void AdNetwork::ShowInterstitial(const std::string& placement)
{
    m_answers.Give(
        Question::AdvertsShow,
        [this, placement](bool works)
        {
            if (works)
                PlayInterstitial(*this, placement).Forget();
            else
                m_listener->OnInterstitialShowFailed({m_showError, "Can't be shown"});
        });
}

// The placement is taken by value, so that the coroutine's frame owns it whatever becomes of the
// callback that started it.
Task<> AdNetwork::PlayInterstitial(AdNetwork& network, std::string placement)
{
    network.m_listener->OnInterstitialOpened();
    // Awaited only after the impression is counted, so that the listener hears of the impression
    // between opening and closing.
    const Task<bool> showing = network.m_view.ShowFullScreen(InterstitialSeconds, false);
    network.CountImpression("interstitial", placement, 0.004);
    co_await showing;
    network.m_listener->OnInterstitialClosed();
}

std::optional<AdMediationListener::Placement> AdNetwork::FindVideoPlacement(const std::string& name) const
{
    return name == PayingPlacement.m_name ? std::optional(PayingPlacement) : std::nullopt;
}

void AdNetwork::ShowVideo(const std::string& placement)
{
    m_answers.Give(
        Question::AdvertsShow,
        [this, placement](bool works)
        {
            if (works)
                PlayVideo(*this, placement).Forget();
            else
                m_listener->OnVideoShowFailed({m_showError, "Can't be shown"});
        });
}

// The listener hears of the opening, the impression, the reward and the closing, in this order.
// With m_paysLate the reward follows half a second after the closing, so a listener can't take a
// closing without a reward as final. A video that wasn't watched closes without one.
Task<> AdNetwork::PlayVideo(AdNetwork& network, std::string placement)
{
    AdMediationListener& listener = *network.m_listener;
    listener.OnVideoOpened();
    const Task<bool> showing = network.m_view.ShowFullScreen(VideoSeconds, true);
    network.CountImpression("rewarded_video", placement, 0.012);
    const bool isWatched = co_await showing;
    if (isWatched && !network.m_paysLate)
        listener.OnVideoRewarded(PayingPlacement);
    listener.OnVideoClosed();
    if (isWatched && network.m_paysLate)
    {
        co_await Engine::DelayRealtime(LateRewardSeconds);
        listener.OnVideoRewarded(PayingPlacement);
    }
}

// A thousand impressions come to a revenue of 4 for interstitials, 12 for videos and 0.5 for
// banners.
void AdNetwork::CountImpression(std::string_view adUnit, const std::string& placement, double revenue) const
{
    m_listener->OnImpression({std::string(adUnit), placement, "HouseAds", "Default", revenue});
}

// Adverts that nobody counts or pays for.
Task<> AdNetwork::TestAdverts(const AdNetwork& network)
{
    const Knowledge& known = network.m_knowledge;
    // Consent has three states here: true, false, and not said as long as m_consented is empty.
    // The text is put together once, so it doesn't change while the suite is open.
    const std::string consent = known.m_consented ? Engine::Format("{0}", *known.m_consented) : "not said";
    Sheet sheet{
        .m_from = "HouseAds",
        .m_title = "Test suite",
        .m_text = Engine::Format(
            "User: {0}\nConsent: {1}\nAdvertising id: {2}", known.m_userId, consent,
            known.m_advertisingId.empty() ? "none" : known.m_advertisingId)};
    sheet.m_buttons = {{"PhoneInterstitial", "Interstitial"}, {"PhoneVideo", "Video"}, {"PhoneClose", "Close"}};
    for (;;)
    {
        const std::string pressed = co_await ShowSheet(sheet);
        const bool isVideo = pressed == "PhoneVideo";
        // Any result but the two adverts' buttons ends the suite, not only "PhoneClose". After an
        // advert the loop shows the sheet again.
        if (!isVideo && pressed != "PhoneInterstitial")
            co_return;
        co_await network.m_view.ShowFullScreen(isVideo ? VideoSeconds : InterstitialSeconds, isVideo);
    }
}

// ---- The banner ----------------------------------------------------------------------------------------------------

void AdNetwork::LoadBanner(const BannerRequest& request)
{
    // The answer counts only while its number is the latest. If a request takes number 4 and
    // DestroyBanner or another LoadBanner makes it 5, the answer for 4 is dropped, however late it
    // comes.
    Request(
        Question::Adverts,
        [this, request, number = ++m_bannerNumber](bool works)
        {
            if (number != m_bannerNumber)
                return; // Nobody wants it any more.
            if (!works)
                return m_listener->OnBannerFailed({509, "No fill"});
            // Takes away the banner before it, and raises the number too, so that the second of
            // two repeated answers finds its own outdated and doesn't open another banner.
            DestroyBanner();
            m_banner = &m_view.OpenBanner(request.m_position, request.m_size);
            m_listener->OnBannerDisplayed();
            CountImpression("banner", request.m_placement, 0.0005);
        });
}

void AdNetwork::SetBannerVisible(bool isVisible)
{
    // Without a banner this does nothing, and the wish isn't kept for one that opens later.
    if (Engine::GameObject* banner = m_banner.Get())
        banner->SetActive(isVisible);
}

void AdNetwork::DestroyBanner()
{
    // Raised even when no banner is there, since one may still be on its way.
    ++m_bannerNumber;
    if (Engine::GameObject* banner = m_banner.Get())
        Engine::Destroy(banner);
    m_banner = nullptr;
}

} // namespace Phones
