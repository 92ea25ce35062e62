/*
 * Exercises the small helpers for links, server time, screen positions, support addresses and
 * player colours. The fixture runs an application on a virtual clock, makes its context current
 * and captures the console, so a test can shift the local offset and look for logged messages.
 */
#include "engine/application/Application.h"
#include "engine/device/OutboundLinks.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "game/utils/BallHelpers.h"
#include "game/utils/Countdown.h"
#include "game/utils/Links.h"
#include "game/utils/Places.h"
#include "game/utils/ServerTime.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace std::chrono_literals;

namespace
{

class UtilsTest : public testing::Test
{
protected:
    // Declared before m_application, whose initialiser uses it. The test keeps its own pointer to
    // change the clock later.
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_clock}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(UtilsTest, OpensWellFormedLinksWithThePlayersId)
{
    std::string opened;
    Engine::OutboundLinks::Current().Opened.Add([&opened](const std::string& url) { opened = url; });

    // An empty expectation means the link is refused: no scheme, a raw space, a cut-off percent
    // escape, a scheme starting with a digit, an empty scheme, or nothing after it. The
    // placeholder is replaced at both places where it occurs.
    const std::pair<std::string, std::string> cases[] = {
        {"https://a.example/$USER_ORVANE_ID$?id=$USER_ORVANE_ID$", "https://a.example/12345?id=12345"},
        {"mailto:a%20b@c.example", "mailto:a%20b@c.example"},
        {"a.example", ""},
        {"https://a.example/a b", ""},
        {"https://a.example/%2", ""},
        {"1http://a.example", ""},
        {":x", ""},
        {"http:", ""}};
    for (const auto& [url, expected] : cases)
    {
        // A refused link never reaches the handler, so without this the previous case's address
        // would remain.
        opened.clear();
        Utils::OpenURL(url, PlayerId(12345));
        EXPECT_EQ(opened, expected) << url;
        EXPECT_EQ(m_console.Contains("Attempted to open malformed URL: " + url), expected.empty()) << url;
    }
}

TEST_F(UtilsTest, KnowsTheTimeHereAndThere)
{
    m_clock->SetLocalOffset(2h);
    const Engine::DateTime now = Utils::GetServerTime();
    // Compared to the tick across separate calls, so the clock must stand still between them. 7200
    // is the two hours in seconds.
    EXPECT_EQ(Utils::GetLocalServerTime(), now.AddTicks(7200 * Engine::DateTime::TicksPerSecond));
    EXPECT_EQ(Utils::ToServerTime(Utils::GetLocalServerTime()), now);
}

TEST_F(UtilsTest, SplitsTimeIntoItsParts)
{
    // 3725 is 3600 + 2 * 60 + 5. In the next case, 8.5 days make one week, one day and twelve
    // hours.
    EXPECT_EQ(Utils::SplitTimeIntoComponents(3725), (Utils::TimeComponents{0, 0, 1, 2, 5}));
    EXPECT_EQ(Utils::SplitTimeIntoComponents(8.5F * 24 * 3600), (Utils::TimeComponents{1, 1, 12, 0, 0}));
}

TEST_F(UtilsTest, FindsTheGroundBehindAPointOnTheScreen)
{
    // The line from the first point through the second moves by (1, -5, 3), so from height 10 it
    // meets the ground after two such steps, at (3, 0, 6).
    EXPECT_EQ(Utils::CalculateScreenWorldPosition({1, 10, 0}, {2, 5, 3}), Engine::Vector3(3, 0, 6));
    EXPECT_FLOAT_EQ(Utils::DegreesBetweenTwoPoints({0, 5, 0}, {2, 0, 0}), 90);
}

TEST_F(UtilsTest, TurnsSupportLinksToTheServersSite)
{
    const std::string url = "http://support.riro.example/help";
    // The API host's "test" label becomes a suffix of the support host's first label, and http
    // turns into https in both cases.
    EXPECT_EQ(Utils::GetOrvaneNetworkURL(url, "https://test.api.example"), "https://support-test.riro.example/help");
    EXPECT_EQ(Utils::GetOrvaneNetworkURL(url, "https://api.example"), "https://support.riro.example/help");
}

TEST_F(UtilsTest, GivesEachPlayerAColour)
{
    EXPECT_EQ(BallHelpers::GetHexColorForPlayer(1), "#6989C4FF");
    // Numbers 9 and 0 get opaque black.
    EXPECT_EQ(BallHelpers::GetHexColorForPlayer(9), "#000000FF");
    EXPECT_EQ(BallHelpers::GetColorForPlayer(2), (Engine::Colour{254 / 255.0F, 140 / 255.0F, 199 / 255.0F, 1}));
    EXPECT_EQ(BallHelpers::GetColorForPlayer(0), (Engine::Colour{0, 0, 0, 1}));
}
