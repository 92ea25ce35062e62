#include "engine/device/Device.h"
#include "packages/orvane/users/DeviceService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace
{

class DeviceServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    std::vector<std::string> LogIn()
    {
        Service<UserService>().LoginChanged.Raise(Service<UserService>().CurrentUser());
        return Calls();
    }
    std::vector<std::string> Calls()
    {
        Step(10);
        return m_server.TakeCalls();
    }
};

} // namespace

TEST_F(DeviceServiceTest, RegistersTheDeviceAtEachSignInAndEachPushTokenOnce)
{
    Start({{"Device", "1.0"}});
    m_server.TakeCalls();
    PushToken::Current().Set("p1");
    EXPECT_THAT(Calls(), IsEmpty());

    SignIn();
    const auto device = StartsWith(R"(/device/set {"device_id_type":"odin1_id","device_identifier":")");
    const auto push = [](const std::string& token)
    {
        return testing::AllOf(
            StartsWith("/device/register/apn "),
            testing::EndsWith(R"("push_token":")" + token + R"(","channel":"fcm"})"));
    };
    m_server.Answer("/device/register/apn", R"({"error":{"code":1001,"message":"busy"}})");
    m_server.Answer("/device/register/apn", "{}");
    EXPECT_THAT(LogIn(), ElementsAre(device, push("p1")));
    EXPECT_THAT(LogIn(), ElementsAre(device, push("p1"))) << "the first time it failed";
    EXPECT_THAT(LogIn(), ElementsAre(device));
    PushToken::Current().Set("p2");
    EXPECT_THAT(Calls(), ElementsAre(push("p2")));

    SignIn(43);
    EXPECT_THAT(LogIn(), ElementsAre(device, push("p2"))) << "another player";

    Service<UserService>().Logout();
    EXPECT_THAT(Calls(), IsEmpty());
}
