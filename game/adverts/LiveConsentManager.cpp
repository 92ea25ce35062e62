#include "game/adverts/LiveConsentManager.h"

#include "engine/device/OutboundLinks.h"
#include "packages/core/links/Links.h"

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
    const Task<bool> asking = m_consent.ManageConsent();
    const bool hasAsked = co_await asking;
    m_isAsking = false;
    if (!hasAsked)
        Engine::OutboundLinks::Current().Opened.Raise(Core::Links::PrivacyPolicy());
}

} // namespace Game
