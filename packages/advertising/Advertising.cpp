#include "packages/advertising/Advertising.h"

#include "packages/advertising/LogID.h"
#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"

namespace Adverts
{

using Core::Log;

namespace
{

// The first answer that says something.
template<class Ask>
auto AskInTurn(const Advertising::Providers& providers, Ask ask) -> decltype(ask(*providers.front()))
{
    for (const auto& provider : providers)
        if (auto answer = ask(*provider))
            return answer;
    return {};
}

} // namespace

Advertising::Advertising(Providers providers) : m_providers(std::move(providers))
{
    for (const auto& provider : m_providers)
    {
        provider->BannerChanged.Add([this] { BannerChanged.Raise(); });
        provider->InterstitialReady.Add([this] { InterstitialReady.Raise(); });
        provider->VideoReady.Add([this](bool isReady) { VideoReady.Raise(isReady); });
        provider->OfferwallOpened.Add([this] { OfferwallOpened.Raise(); });
        provider->OfferwallClosed.Add([this] { OfferwallClosed.Raise(); });
        provider->OfferwallAdCredited.Add([this](int credits, int all) { OfferwallAdCredited.Raise(credits, all); });
        provider->RewardedVideoRewarded.Add(
            [this](const Reward& reward)
            {
                Log::Info(
                    LogID::ADVERTISING, "Advertising: Reward Generated - Placement {0}, Reward {1}, Count {2}",
                    reward.m_placementId, reward.m_rewardId, reward.m_rewardAmount);
                RewardedVideoRewarded.Raise(reward);
            });
    }
}

// ---- The player ----------------------------------------------------------------------------------------------------

void Advertising::SetUserId(std::string userId)
{
    m_userId = std::move(userId);
    if (m_isInitialised)
        for (const auto& provider : m_providers)
            provider->SetUserId(m_userId);
}

void Advertising::SetConsentedToPersonalisedAds(bool consented)
{
    Log::Verbose(LogID::ADVERTISING, "SetConsentedToPersonalisedAds: {0}", consented);
    m_userConsentedToPersonalisedAds = consented;
    if (m_isInitialised)
        for (const auto& provider : m_providers)
            provider->SetConsentedToPersonalisedAds(consented);
}

void Advertising::SetDoNotSell(bool doNotSell)
{
    Log::Verbose(LogID::ADVERTISING, "SetDoNotSell: {0}", doNotSell);
    m_userSetDoNotSell = doNotSell;
    if (m_isInitialised)
        for (const auto& provider : m_providers)
            provider->SetDoNotSell(doNotSell);
}

// ---- Sessions ------------------------------------------------------------------------------------------------------

void Advertising::StartSession()
{
    if (!m_isInitialised)
        Initialise();
    for (const auto& provider : m_providers)
        provider->StartSession();
}

void Advertising::Initialise()
{
    m_isInitialised = true;
    std::string names;
    for (const auto& provider : m_providers)
        names += (names.empty() ? "" : ", ") + provider->Name();
    Log::Info(LogID::ADVERTISING, "First StartSession - Initialising [{0}]", names);

    if (!m_userId.empty())
        SetUserId(m_userId);
    if (m_userConsentedToPersonalisedAds)
        SetConsentedToPersonalisedAds(*m_userConsentedToPersonalisedAds);
    if (m_userSetDoNotSell)
        SetDoNotSell(*m_userSetDoNotSell);
    Core::Application::ApplicationPaused().Add([this](bool paused) { OnPaused(paused); });
}

void Advertising::OnPaused(bool paused)
{
    for (const auto& provider : m_providers)
        paused ? provider->EndSession() : provider->StartSession();
}

// ---- Adverts -------------------------------------------------------------------------------------------------------

bool Advertising::IsAdUnitEnabled(AdUnit adUnit) const
{
    return AskInTurn(m_providers, [&](const AdvertisingProvider& asked) { return asked.IsAdUnitEnabled(adUnit); });
}

Banner* Advertising::LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& placementId)
{
    return AskInTurn(
        m_providers, [&](AdvertisingProvider& asked) { return asked.LoadBanner(position, size, placementId); });
}

Banner* Advertising::GetExistingBanner()
{
    return AskInTurn(m_providers, [](AdvertisingProvider& asked) { return asked.GetExistingBanner(); });
}

void Advertising::DestroyBanner()
{
    for (const auto& provider : m_providers)
        provider->DestroyBanner();
}

CacheAdResponse Advertising::CacheInterstitial(const std::string& placementId)
{
    auto best = CacheAdResponse::NotSupported;
    for (const auto& provider : m_providers)
        best = std::min(best, provider->CacheInterstitial(placementId));
    return best;
}

bool Advertising::IsInterstitialReady(const std::string& placementId)
{
    return AskInTurn(m_providers, [&](AdvertisingProvider& asked) { return asked.IsInterstitialReady(placementId); });
}

std::shared_ptr<Interstitial> Advertising::GetInterstitial(const std::string& placementId)
{
    return AskInTurn(m_providers, [&](AdvertisingProvider& asked) { return asked.GetInterstitial(placementId); });
}

bool Advertising::IsVideoAvailable(const std::string& placementId)
{
    return AskInTurn(m_providers, [&](AdvertisingProvider& asked) { return asked.IsVideoAvailable(placementId); });
}

std::shared_ptr<Video> Advertising::GetVideo(const std::string& placementId)
{
    return AskInTurn(m_providers, [&](AdvertisingProvider& asked) { return asked.GetVideo(placementId); });
}

Offerwall* Advertising::GetOfferwall(const std::string& placementId)
{
    return AskInTurn(m_providers, [&](AdvertisingProvider& asked) { return asked.GetOfferwall(placementId); });
}

} // namespace Adverts
