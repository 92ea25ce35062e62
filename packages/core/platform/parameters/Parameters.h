#pragma once

#include "packages/core/platform/parameters/ParametersPlatform.h"
#include "packages/core/projectsetup/ProjectConfig.h"

namespace Core
{

// What the device and the application are, for any code to ask. The device is asked once, at the first use.
class Parameters
{
public:
    Parameters() = delete;

    static const std::string& OS() { return Platform().m_os; }
    static const std::string& OsVersion() { return Platform().m_osVersion; }
    static const std::string& DeviceName() { return Platform().m_deviceName; }
    static const std::string& DeviceShortName() { return Platform().m_deviceShortName; }
    // "phone", "tablet" or "unknown".
    static const std::string& DeviceType() { return Platform().m_deviceType; }
    static bool IsTablet() { return Platform().m_isTablet; }
    // On Android the code, "fr"; elsewhere the name, "French".
    static const std::string& Language() { return Platform().m_language; }
    // The country: "CA".
    static const std::string& Locale() { return Platform().m_locale; }
    static const std::string& Carrier() { return Platform().m_carrier; }
    // Tells devices apart for good, so it never goes into a log.
    static const std::string& UDID() { return Platform().m_udid; }
    static const std::string& BundleIdentifier() { return Platform().m_bundleIdentifier; }
    static const std::string& AppVersionCode() { return Platform().m_appVersionCode; }
    static const std::string& AdvertisingID() { return Platform().m_advertisingID; }
    static const std::string& AdvertisingIDType() { return Platform().m_advertisingIDType; }
    static bool IsAdvertisingTrackingEnabled() { return Platform().m_isAdvertisingTrackingEnabled; }

    static const std::string& AppName() { return ProjectConfig::Instance().m_appName; }
    static const std::string& AppShortName() { return ProjectConfig::Instance().m_appShortName; }
    static const std::string& AppVersion() { return ProjectConfig::Instance().m_buildVersion; }
    static const std::string& BuildNumber() { return ProjectConfig::Instance().m_buildNumber; }
    static const std::string& BuildTime() { return ProjectConfig::Instance().m_buildTime; }
    static const std::string& iTunesApplicationId() { return ProjectConfig::Instance().m_iTunesApplicationIdentifier; }
    static const std::string& GooglePlayProjectId() { return ProjectConfig::Instance().m_googlePlayProjectIdentifier; }

    // "v1.2 (345)", or "v1.2 (local-build)" without a build number.
    static std::string GetFormattedVersionString();
    static void LogAll();

    // How often the application was started or came back to the front since it was installed, this time included.
    static int SessionCount();

private:
    static const ParametersPlatform& Platform();
};

} // namespace Core
