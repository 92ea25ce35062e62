#pragma once

namespace Adverts
{
class AdMediationSdk;
class FacebookSdk;
} // namespace Adverts

namespace CloudSave
{
class GamesSdk;
} // namespace CloudSave

namespace Notifications
{
class CloudMessaging;
class PhonePermissions;
} // namespace Notifications

namespace Privacy
{
class PlatformConsentForm;
} // namespace Privacy

namespace Telemetry
{
class AttributionSdk;
class CloudAnalyticsSdk;
} // namespace Telemetry

namespace Phones
{

// What an application finds on a phone. It doesn't matter whose phone that is.
struct Sdks
{
    Telemetry::CloudAnalyticsSdk& m_analytics;
    Telemetry::AttributionSdk& m_attribution;
    Privacy::PlatformConsentForm& m_consent;
    Adverts::AdMediationSdk* m_adverts; // Without one there are placeholders.
    Adverts::FacebookSdk& m_advertiser; // Wants to hear of consent by itself.
    CloudSave::GamesSdk& m_games;
    Notifications::PhonePermissions& m_permissions;
    Notifications::CloudMessaging& m_messages;
};

} // namespace Phones
