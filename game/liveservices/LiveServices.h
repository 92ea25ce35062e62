#pragma once

namespace Sharing
{
class SocialSharing;
} // namespace Sharing

namespace Game
{

class RIROAdvertising;
class RIROAnalytics;
class RIROConsentManager;
class RIROIAPManager;
class RIRONotificationsManager;
class RiroCloudSaveManager;
class SocialAuthenticator;

// Stand in for what a build doesn't have, and say so in the log.
RIROAnalytics& AbsentAnalytics();
RIROAdvertising& AbsentAdvertising();
RIROConsentManager& AbsentConsentManager();
RIRONotificationsManager& AbsentNotifications();
RiroCloudSaveManager& AbsentCloudSave();
RIROIAPManager& AbsentStore();
SocialAuthenticator& AbsentPhoneAccount();
Sharing::SocialSharing& AbsentSharing();

// What a live game has around it, apart from its back-end and its rooms. All have to outlive the game.
struct LiveServices
{
    RIROAnalytics& m_analytics = AbsentAnalytics();
    RIROAdvertising& m_advertising = AbsentAdvertising();
    RIROConsentManager& m_consent = AbsentConsentManager();
    RIRONotificationsManager& m_notifications = AbsentNotifications();
    RiroCloudSaveManager& m_cloudSave = AbsentCloudSave();
    RIROIAPManager& m_store = AbsentStore();
    SocialAuthenticator& m_phoneAccount = AbsentPhoneAccount();
    Sharing::SocialSharing& m_sharing = AbsentSharing();
};

} // namespace Game
