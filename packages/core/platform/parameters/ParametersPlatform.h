/*
 * Holds the device's facts as plain fields with defaults, which the constructors of the two
 * derived structs overwrite as far as their platform has an answer. A field that a constructor
 * leaves alone reads "unknown" or false.
 */
#pragma once

#include <string>

namespace Core
{

// What the device tells of itself.
struct ParametersPlatform
{
    static constexpr const char* UnknownParamString = "unknown";

    std::string m_appVersionCode = UnknownParamString;
    std::string m_bundleIdentifier = UnknownParamString;
    std::string m_carrier = UnknownParamString;
    std::string m_deviceName = UnknownParamString;
    std::string m_deviceShortName = UnknownParamString;
    std::string m_deviceType = UnknownParamString;
    // On Android m_deviceType is derived from this, so it has to be read first: true gives
    // "tablet", false gives "phone".
    bool m_isTablet = false;
    std::string m_language = UnknownParamString;
    std::string m_locale = UnknownParamString;
    std::string m_os = UnknownParamString;
    std::string m_osVersion = UnknownParamString;
    std::string m_udid = UnknownParamString;
    std::string m_advertisingID = UnknownParamString;
    bool m_isAdvertisingTrackingEnabled = false;
    std::string m_advertisingIDType = UnknownParamString;
};

// Asks the app's plug-in; a call that fails is a PluginException.
struct ParametersPlaform_Android : ParametersPlatform
{
    ParametersPlaform_Android();

private:
    void ReadAdvertisingID();
};

struct ParametersPlatform_Stub : ParametersPlatform
{
    ParametersPlatform_Stub();
};

} // namespace Core
