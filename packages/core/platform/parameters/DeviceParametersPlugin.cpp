#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"
#include "packages/core/text/SystemLanguageHeaderMappings.h"

// The phone's classes that tell what it is, from the values of Engine::Device.
namespace Core
{

namespace
{

using Engine::Device;
using Engine::PluginObject;

bool IsTablet()
{
    const Device& device = Device::Current();
    const float shortSide = float(std::min(device.m_screenWidth, device.m_screenHeight));
    return shortSide / device.m_dpi * 160 >= 600; // Android's own rule, in density-independent pixels.
}

void DefineParameters(PluginObject& parameters)
{
    parameters.Method("getBundleVersionInternal", [] { return Device::Current().m_applicationVersion; });
    parameters.Method("getCarrier", [] { return std::string(); });
    parameters.Method("getDevice", [] { return Device::Current().m_model; });
    parameters.Method("getDeviceShort", [] { return Device::Current().m_model; });
    parameters.Method(
        "getDefaultLanguage",
        []
        {
            // Without the region that some have: "zh-TW".
            return SystemLanguageHeaderMappings::GetCodeFromSystemLanguage(Device::Current().m_systemLanguage)
                .substr(0, 2);
        });
    parameters.Method("getLocale", [] { return Device::Current().m_country; });
    parameters.Method("getSdkVersion", [] { return Device::Current().m_operatingSystem; });
    parameters.Method("getAndroidId", [] { return Device::Current().m_uniqueIdentifier; });
    parameters.Method("IsTablet", IsTablet);
}

Engine::PluginPointer AdvertisingIdInfo(const Engine::PluginPointer& /*activity*/)
{
    const std::string id = Device::Current().m_advertisingIdentifier;
    if (id.empty())
        return nullptr;
    const auto info = std::make_shared<PluginObject>();
    info->Method("getId", [id] { return id; });
    info->Method("isLimitAdTrackingEnabled", [] { return false; });
    return info;
}

const Engine::RegisteredPlugin s_parameters("com.tavelu.Parameters", DefineParameters);
const Engine::RegisteredPlugin s_utilities(
    "com.tavelu.Utilities",
    [](PluginObject& utilities) { utilities.Method("DoesGooglePlayServicesExist", [] { return true; }); });
const Engine::RegisteredPlugin s_advertisingId(
    "com.google.android.gms.ads.identifier.AdvertisingIdClient",
    [](PluginObject& client) { client.Method("getAdvertisingIdInfo", AdvertisingIdInfo); });

} // namespace

} // namespace Core
