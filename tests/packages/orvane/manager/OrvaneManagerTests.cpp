#include "engine/device/OutboundLinks.h"
#include "packages/core/links/Links.h"
#include "packages/core/platform/networkconnectivity/NetworkConnectivity.h"
#include "packages/orvane/manager/ForceUpgradeHandler.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

class OrvaneManagerTest : public OrvaneTesting::OrvaneTest
{
protected:
    OrvaneManagerTest()
    {
        m_manager.ReadyStateChanged.Add([this](OrvaneManager&, bool isReady) { m_changes.push_back(isReady); });
    }

    std::vector<bool> m_changes;
};

class LoggedService : public OnlineService
{
public:
    explicit LoggedService(std::string& log) : m_log(log) {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& services) override
    {
        OnlineService::Start(requestManager, services);
        m_log += services.GetService<UserService>() ? "start " : "alone ";
    }
    void Stop() override { m_log += "stop "; }

private:
    std::string& m_log;
};

} // namespace

TEST_F(OrvaneManagerTest, ShakesHandsUntilItIsReady)
{
    m_server.Answer("/handshake", {"", 503, "text/html", ""});
    m_server.Answer("/handshake", R"({"address":""})");
    Start();
    Step();
    EXPECT_THAT(m_server.TakeCalls(), ElementsAre("/handshake {}"));
    Wait(9s);
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());
    EXPECT_FALSE(m_manager.IsReady());
    Wait(2s);
    EXPECT_TRUE(m_manager.IsReady());

    m_manager.ForceDisconnect();
    m_server.TakeCalls();
    Wait(60s);
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());
    Await(m_manager.Connect());
    EXPECT_THAT(m_changes, ElementsAre(true, false, true));
}

TEST_F(OrvaneManagerTest, ConnectsAtOnceThoughAnEarlierAnswerIsLate)
{
    m_server.Answer("/handshake", R"({"address":"https://two.example"})");
    m_server.m_delay = 30;
    Start();
    m_server.m_delay = 2;
    Await(m_manager.Connect());
    EXPECT_TRUE(m_manager.IsReady());
    Step(30);
    EXPECT_THAT(m_changes, ElementsAre(true));
    EXPECT_EQ(m_manager.GetServerURL(), "https://two.example");
}

TEST_F(OrvaneManagerTest, FollowsRedirectionsButNeverOutOfTheEncryption)
{
    m_server.Answer("/handshake", R"({"address":"http://orvane.example"})");
    m_server.Answer("/handshake", R"({"address":"HTTPS://two.example"})");
    Start();
    Step();
    EXPECT_EQ(m_manager.GetServerURL(), SERVER);
    m_manager.ForceDisconnect();
    Await(m_manager.Connect());
    EXPECT_EQ(m_manager.GetServerURL(), "HTTPS://two.example");

    Await(Service<UserService>().CreateAnonymousUser());
    EXPECT_EQ(m_server.m_requests.back().m_url, "HTTPS://two.example/user/login/create");
}

TEST_F(OrvaneManagerTest, StartsServicesAnewAndLetsOldCallsEnd)
{
    std::string log;
    ServiceFactory::Current().RegisterServiceConstructor(
        {"Logged", "1.0"}, [&] { return std::make_shared<LoggedService>(log); });
    m_manager.AddService(std::make_shared<LoggedService>(log));
    EXPECT_EQ(log, "");
    Start({{"Unknown", "1.0"}, {"Logged", "1.0"}});
    const UserService* first = &Service<UserService>();
    const auto running = Service<UserService>().CreateAnonymousUser();

    EXPECT_TRUE(Await(m_manager.Initialise()));
    EXPECT_EQ(log, "start start stop stop start ");
    EXPECT_NE(&Service<UserService>(), first);
    EXPECT_TRUE(Await(running).m_responseStatus);

    m_manager.AddService(std::make_shared<LoggedService>(log));
    m_manager.GetGameObject().SetActive(false);
    EXPECT_EQ(log, "start start stop stop start start stop stop ");
    EXPECT_EQ(m_manager.GetService<UserService>(), nullptr);
}

TEST_F(OrvaneManagerTest, TellsSupportWhoThePlayerIs)
{
    Start();
    Start();
    const std::string before = Core::Links::CustomerSupport();
    EXPECT_THAT(before, testing::Not(testing::HasSubstr("currentid")));
    User user;
    user.m_orvaneId = 42;
    user.m_authServices = {{"guid", "7", "abc"}};
    user.m_primaryAuthService = 0;
    Service<UserService>().ReplaceCurrentUser(std::make_shared<User>(user));
    EXPECT_EQ(
        Core::Links::CustomerSupport(),
        before + "&currentid=42&type=guid"
                 "&hashedid=BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD");
}

TEST_F(OrvaneManagerTest, GivesUpWhenTheApplicationIsTooOld)
{
    m_server.Answer("/user/login/create", R"({"error":{"code":1150,"message":"too old"}})");
    Start();
    const auto result = Await(Service<UserService>().CreateAnonymousUser());
    EXPECT_FALSE(result.m_success);
    EXPECT_FALSE(result.m_responseStatus);
}
