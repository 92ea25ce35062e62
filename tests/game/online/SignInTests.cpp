#include "game/online/NoOnlineServices.h"
#include "game/online/OnlineServiceManager.h"
#include "game/online/RIROBootException.h"
#include "game/profile/RIROSave.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

namespace Game
{

using SignInTest = OrvaneTesting::OrvaneTest;

// Bots have the small numbers.
TEST_F(SignInTest, NobodyPlaysWithoutAnId)
{
    m_server.Answer("/handshake", R"({"address":""})");
    Start();
    PlayerProfile::SetString(RIROSave::SESSION_KEY, "t");
    PlayerProfile::SetLong(RIROSave::ACCOUNT_ID_KEY, 42);
    const auto answer = [this](const std::string& id)
    {
        m_server.Answer(
            "/user/login/login",
            R"({"login":{"session_id":"s1","user":{"name":"ana","alias":"Ana","services":[{"type":"guid","id":"7",)"
            R"("primary":true}],"id":)" +
                id + "}}}");
    };
    LocalPlayer player;
    OnlineServiceManager account(player, Absent<NoConnectionScreens>());
    answer("0");
    EXPECT_THROW(Await(account.Initialise(m_manager)), RIROBootException);
    EXPECT_FALSE(account.IsReady());
    answer("42");
    EXPECT_TRUE(Await(account.Initialise(m_manager)));
    EXPECT_TRUE(account.IsReady());
}

} // namespace Game
