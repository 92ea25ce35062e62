#include "game/adverts/LiveConsentManager.h"

#include "game/utils/Links.h"
#include "packages/core/application/Application.h"
#include "packages/core/links/Links.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Game
{

using Engine::Task;
using Privacy::ConsentType;

LiveConsentManager::LiveConsentManager(Privacy::ConsentManager& consent, RIROAnalytics& analytics) : m_consent(consent)
{
    m_consent.ConsentChanged.Add([this, &analytics] { analytics.SetConsent(GetConsent()); });
}

Task<bool> LiveConsentManager::Initialise()
{
    co_await m_consent.Initialise(m_orvane);
    co_return true;
}

Consent LiveConsentManager::GetConsent() const
{
    return {
        .m_setting = m_consent.GetConsentStatus(ConsentType::Any),
        .m_dataUsage = m_consent.GetConsentStatus(ConsentType::DataUsage),
        .m_personalisedAds = m_consent.GetConsentStatus(ConsentType::PersonalisedAds),
        .m_advertisingId = m_consent.AdvertisingIDProcessed(),
        .m_analyticsUserStatus = m_consent.AnalyticsUserStatus(),
        .m_isGdpr = m_consent.GetGDPR(),
        .m_isApprovedCMP = m_consent.IsApprovedCMP()};
}

void LiveConsentManager::OpenManageConsentLink()
{
    if (!m_isAsking)
        ManageConsent().Forget();
}

Task<> LiveConsentManager::ManageConsent()
{
    m_isAsking = true;
    const bool hasAsked = co_await m_consent.ManageConsent();
    m_isAsking = false;
    if (!hasAsked)
        OpenPrivacyPolicyLink();
}

// ---- Pages ---------------------------------------------------------------------------------------------------------

void LiveConsentManager::OpenPrivacyPolicyLink()
{
    Utils::OpenSoon(Core::Links::PrivacyPolicy(), NoPlayer).Forget();
}

void LiveConsentManager::OpenManageDataLink()
{
    m_focused = {
        Core::Application::ApplicationFocused(), [this](bool hasFocus)
        {
            if (!hasFocus)
                return;
            m_focused.Reset();
            m_consent.Refresh().Forget();
        }};
    Utils::OpenSoon(ManageDataLink(), NoPlayer).Forget();
}

std::string LiveConsentManager::ManageDataLink() const
{
    constexpr std::string_view Platform = "android"; // As the back-end knows it.
    // The first question has this link, too: nothing is allowed by then.
    const std::string advertisingId = m_consent.IsInitialised() ? m_consent.AdvertisingIDProcessed() : "null";
    const std::string page = Core::Links::ManageData(Platform, advertisingId);
    if (!m_orvane)
        return page;
    const std::string url = Utils::GetOrvaneNetworkURL(page, m_orvane->GetServerURL());
    const auto* users = m_orvane->GetService<Orvane::UserService>();
    const auto user = users ? users->CurrentUser() : nullptr;
    return user && user->m_orvaneId > 0 ? url + "&currentid=" + std::to_string(user->m_orvaneId) : url;
}

} // namespace Game
