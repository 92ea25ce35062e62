/*
 * Fills the device's facts in a constructor, so that reading them later is plain field access. On
 * Android they come over the plug-in bridge, most from the app's own Java class and the
 * advertising ID from Google Play services. The stub takes the few that the engine's device knows
 * and leaves the others at the defaults of the base struct.
 */
#include "packages/core/platform/parameters/ParametersPlatform.h"

#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"

namespace Core
{

namespace
{

// A PluginException counts as "no", so the constructor goes on without an advertising ID instead
// of failing.
bool HasPlayServices()
{
    try
    {
        return Engine::Plugins::Current().Class("com.tavelu.Utilities").Call<bool>("DoesGooglePlayServicesExist");
    }
    catch (const Engine::PluginException&)
    {
        return false;
    }
}

std::string OrUnknown(std::string text)
{
    return text.empty() ? ParametersPlatform::UnknownParamString : text;
}

} // namespace

ParametersPlaform_Android::ParametersPlaform_Android()
{
    Engine::Plugins& plugins = Engine::Plugins::Current();
    const auto context = plugins.CurrentActivity()->Call<Engine::PluginPointer>("getApplicationContext");
    m_bundleIdentifier = context->Call<std::string>("getPackageName");
    ReadAdvertisingID();

    const Engine::PluginObject& device = plugins.Class("com.tavelu.Parameters");
    m_appVersionCode = device.Call<std::string>("getBundleVersionInternal");
    m_carrier = OrUnknown(device.Call<std::string>("getCarrier"));
    m_deviceName = device.Call<std::string>("getDevice");
    m_deviceShortName = device.Call<std::string>("getDeviceShort");
    m_isTablet = device.Call<bool>("IsTablet");
    m_deviceType = m_isTablet ? "tablet" : "phone";
    m_language = device.Call<std::string>("getDefaultLanguage");
    m_locale = device.Call<std::string>("getLocale");
    m_os = "android";
    m_osVersion = device.Call<std::string>("getSdkVersion");
    m_udid = OrUnknown(device.Call<std::string>("getAndroidId"));
}

// Without Play services or without an info object the ID stays empty, not "unknown", and tracking
// keeps its default of false.
void ParametersPlaform_Android::ReadAdvertisingID()
{
    m_advertisingIDType = "AAID";
    m_advertisingID.clear();
    if (!HasPlayServices())
        return;
    Engine::Plugins& plugins = Engine::Plugins::Current();
    const auto info = plugins.Class("com.google.android.gms.ads.identifier.AdvertisingIdClient")
                          .Call<Engine::PluginPointer>("getAdvertisingIdInfo", plugins.CurrentActivity());
    if (!info)
        return;
    m_advertisingID = info->Call<std::string>("getId");
    // The plug-in tells whether tracking is limited, so the answer is turned round: true becomes
    // false.
    m_isAdvertisingTrackingEnabled = !info->Call<bool>("isLimitAdTrackingEnabled");
}

ParametersPlatform_Stub::ParametersPlatform_Stub()
{
    const Engine::Device& device = Engine::Device::Current();
    m_bundleIdentifier = device.m_applicationIdentifier;
    m_language = ToText(device.m_systemLanguage);
    // The flag follows from the ID: with none it is false, and m_advertisingID keeps "unknown"
    // instead of becoming empty.
    m_isAdvertisingTrackingEnabled = !device.m_advertisingIdentifier.empty();
    if (m_isAdvertisingTrackingEnabled)
        m_advertisingID = device.m_advertisingIdentifier;
}

} // namespace Core
