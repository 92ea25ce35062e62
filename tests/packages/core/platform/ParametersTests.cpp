/*
 * Checks what Parameters tells about the device and the application, on Android and elsewhere.
 * Values are read through the device, the plugin classes and ProjectConfig. Successful device
 * readings are kept for each application, so a test must set its values before the first call that
 * reads them.
 */
#include "packages/core/platform/parameters/Parameters.h"
#include "tests/packages/core/platform/PlatformTest.h"

using Core::Parameters;

namespace
{

class ParametersTest : public PlatformTest
{
protected:
    ParametersTest()
    {
        // Set before any test body runs, and so before the first reading.
        m_device.m_model = "Phone 7";
        m_device.m_uniqueIdentifier = "id-of-the-phone";
        m_device.m_advertisingIdentifier = "id-for-adverts";
        m_device.m_systemLanguage = Engine::SystemLanguage::ChineseTraditional;
        m_device.m_country = "TW";
    }
};

} // namespace

TEST_F(ParametersTest, DescribeTheDeviceAsItWasAtTheFirstUse)
{
    EXPECT_EQ(Parameters::OS(), "android");
    EXPECT_EQ(Parameters::DeviceName(), "Phone 7");
    EXPECT_EQ(Parameters::DeviceType(), "phone");
    EXPECT_EQ(Parameters::Language() + "-" + Parameters::Locale(), "zh-TW");
    EXPECT_EQ(Parameters::Carrier(), "unknown");
    EXPECT_EQ(Parameters::BundleIdentifier(), "riro");
    EXPECT_EQ(Parameters::AdvertisingID(), "id-for-adverts");
    EXPECT_TRUE(Parameters::IsAdvertisingTrackingEnabled());
    // The name has been read already, so the new model must not show.
    m_device.m_model = "Phone 8";
    EXPECT_EQ(Parameters::DeviceName(), "Phone 7");

    // A second application has a device and readings of its own, so the "phone" kept above does
    // not carry over. With 280 dpi the type becomes "tablet".
    Engine::Application tablet;
    tablet.Do(
        []
        {
            Engine::Device::Current().m_platform = Engine::Platform::Android;
            Engine::Device::Current().m_dpi = 280;
            EXPECT_EQ(Parameters::DeviceType(), "tablet");
            EXPECT_EQ(Parameters::UDID(), "unknown");
        });
}

TEST_F(ParametersTest, DoWithoutPlayServices)
{
    // A failing look-up counts as having no Play services: the identifier is empty and tracking is
    // off, but the type is still named.
    m_plugins.Class("com.tavelu.Utilities")
        .Method("DoesGooglePlayServicesExist", []() -> bool { throw Engine::PluginException("none"); });
    EXPECT_EQ(Parameters::AdvertisingID(), "");
    EXPECT_FALSE(Parameters::IsAdvertisingTrackingEnabled());
    EXPECT_EQ(Parameters::AdvertisingIDType(), "AAID");
}

TEST_F(ParametersTest, AskAgainAfterAFailure)
{
    Engine::PluginObject& device = m_plugins.Class("com.tavelu.Parameters");
    // The exception reaches the caller and nothing is kept, so the next call asks again and gets
    // "FR".
    device.Method("getLocale", []() -> std::string { throw Engine::PluginException("not yet"); });
    EXPECT_THROW(Parameters::Locale(), Engine::PluginException);
    device.Method("getLocale", [] { return "FR"; });
    EXPECT_EQ(Parameters::Locale(), "FR");
}

TEST_F(ParametersTest, FallBackElsewhere)
{
    m_device.m_platform = Engine::Platform::Desktop;
    // Without Android the language is the name of the enumerator instead of a code such as "zh".
    EXPECT_EQ(Parameters::Language(), "ChineseTraditional");
    EXPECT_EQ(Parameters::BundleIdentifier(), "riro");
    for (const std::string& value :
         {Parameters::OS(), Parameters::DeviceName(), Parameters::DeviceType(), Parameters::Locale(),
          Parameters::UDID(), Parameters::AdvertisingIDType()})
        EXPECT_EQ(value, "unknown");
    // Unlike the values above, this one still comes from the device.
    EXPECT_EQ(Parameters::AdvertisingID(), "id-for-adverts");
}

TEST_F(ParametersTest, DescribeTheApplication)
{
    Core::ProjectConfig& project = Core::ProjectConfig::Instance();
    project.m_buildVersion = "1.2";
    // With no build number set, the brackets hold "local-build".
    EXPECT_EQ(Parameters::GetFormattedVersionString(), "v1.2 (local-build)");
    project.m_buildNumber = "345";
    EXPECT_EQ(Parameters::GetFormattedVersionString(), "v1.2 (345)");

    Parameters::LogAll();
    EXPECT_TRUE(
        m_console.Contains("AppVersion: 1.2, AppVersionCode: " + Parameters::AppVersionCode() + ", BuildNumber: 345,"));
    // The unique identifier of the device must stay out of the log.
    EXPECT_FALSE(m_console.Contains("id-of-the-phone"));

    // The first session counts as 1. Only the return from a pause starts another, not the pause
    // itself.
    EXPECT_EQ(Parameters::SessionCount(), 1);
    m_application.Pause(true);
    EXPECT_EQ(Parameters::SessionCount(), 1);
    m_application.Pause(false);
    EXPECT_EQ(Parameters::SessionCount(), 2);
}
