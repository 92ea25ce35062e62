/*
 * Checks the links that the app builds and the deep links that it takes in. The fixture sets the
 * app's name and version and a virtual clock, so that the expected texts are fixed. One test
 * replaces the link configuration, one adds a support info provider, and one sends URLs through
 * Engine::DeepLinks to a receiver component.
 */
#include "engine/application/Application.h"
#include "engine/device/DeepLinks.h"
#include "engine/device/Device.h"
#include "engine/time/ClockSource.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/links/DeepLinkReceiver.h"
#include "packages/core/links/Links.h"
#include "packages/core/projectsetup/ProjectConfig.h"

#include <gtest/gtest.h>

using namespace Core;

namespace
{

class PlayerInfoProvider : public ISupportInfoProvider
{
public:
    void AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args) override
    {
        // The key os replaces a default argument, while currentid is a new one. The characters
        // test the encoding: a space becomes +, é becomes its two UTF-8 bytes %c3%a9, and ~ stays.
        args["os"] = "a b&c=d/\"~é";
        args["currentid"] = "42";
    }
};

class Receiver : public DeepLinkReceiver
{
public:
    std::string m_urls;

protected:
    void ProcessURL(const std::string& url) override { m_urls += url + " "; }
};

class LinksTest : public testing::Test
{
protected:
    LinksTest()
    {
        ProjectConfig::Instance().m_appShortName = "RiRo";
        ProjectConfig::Instance().m_buildVersion = "1.2";
    }

    Engine::Application m_application{{.m_clock = std::make_shared<Engine::VirtualClockSource>()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(LinksTest, NameTheAppInLowerCase)
{
    LinkConfig& config = Engine::Asset::Create<LinkConfig>();
    config.m_rateGame = "https://stars.example/play/{0}";
    ConfigManager::Instance().SetConfig(config);
    EXPECT_TRUE(Links::MoreGames().ends_with("/moregames/play?games=riro"));
    EXPECT_TRUE(Links::ManageSubscriptions().ends_with("/riro/manageplaysub"));
    EXPECT_EQ(Links::RateGame(), "https://stars.example/play/riro");
}

TEST_F(LinksTest, TellCustomerSupportWhatProvidersAdd)
{
    const std::string rest = "&osversion=unknown&device=unknown&locale=unknown&appname=RiRo&bundleversion=1.2"
                             "&datetime=01-01-2024+12%3a00";
    const std::string site = "https://support.riro.example?";
    EXPECT_EQ(Links::CustomerSupport(), site + "os=unknown" + rest);
    // The replaced os keeps its first place and currentid goes to the end. The second call shows
    // that a provider's arguments don't pile up.
    Links::RegisterSupportInfoProvider(std::make_unique<PlayerInfoProvider>());
    for (int call = 0; call < 2; ++call)
        EXPECT_EQ(Links::CustomerSupport(), site + "os=a+b%26c%3dd%2f%22~%c3%a9" + rest + "&currentid=42");
}

TEST_F(LinksTest, ReachTheDeepLinkReceiver)
{
    Engine::DeepLinks& links = Engine::DeepLinks::Current();
    // No receiver exists yet, so this link has to wait until AddComponent makes one. The empty URL
    // further down must not arrive.
    links.Open("riro://start");
    Engine::GameObject& object = Engine::GameObject::Create("links");
    const Receiver& receiver = object.AddComponent<Receiver>();
    links.Open("riro://later");
    links.Open("");
    EXPECT_EQ(receiver.m_urls, "riro://start riro://later ");
    Engine::DestroyImmediate(&object);
    links.Open("riro://gone");
    EXPECT_EQ(receiver.m_urls, "riro://start riro://later ");
}
