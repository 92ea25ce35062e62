#pragma once

namespace Sharing
{
class SocialSharing;
} // namespace Sharing

namespace Game
{

class IEconomyReports;
class IErrorReports;
class IMatchReports;
class IStoreCatalogue;
class RIROAdvertising;
class RIROAnalytics;
class RIROConsentManager;
class RIROIAPManager;
class RIRONotificationsManager;
class RiroCloudSaveManager;
class SocialAuthenticator;

// Stand in for what a build doesn't have, and say so in the log.
RIROAnalytics& AbsentAnalytics();
IMatchReports& AbsentMatchReports();
IEconomyReports& AbsentEconomyReports();
IErrorReports& AbsentErrorReports();
RIROAdvertising& AbsentAdvertising();
RIROConsentManager& AbsentConsentManager();
RIRONotificationsManager& AbsentNotifications();
RiroCloudSaveManager& AbsentCloudSave();
SocialAuthenticator& AbsentPhoneAccount();
RIROIAPManager& AbsentStore();
IStoreCatalogue& AbsentCatalogue();
Sharing::SocialSharing& AbsentSharing();

// What a live game has around it, apart from its back-end and its rooms. All have to outlive the game.
struct LiveServices
{
    RIROAnalytics& m_analytics = AbsentAnalytics();
    IMatchReports& m_matchReports = AbsentMatchReports();
    IEconomyReports& m_economyReports = AbsentEconomyReports();
    IErrorReports& m_errorReports = AbsentErrorReports();
    RIROAdvertising& m_advertising = AbsentAdvertising();
    RIROConsentManager& m_consent = AbsentConsentManager();
    RIRONotificationsManager& m_notifications = AbsentNotifications();
    RiroCloudSaveManager& m_cloudSave = AbsentCloudSave();
    SocialAuthenticator& m_phoneAccount = AbsentPhoneAccount();
    RIROIAPManager& m_store = AbsentStore();
    IStoreCatalogue& m_catalogue = AbsentCatalogue();
    Sharing::SocialSharing& m_sharing = AbsentSharing();
};

} // namespace Game
