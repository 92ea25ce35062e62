#include "packages/orvane/users/UserService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;

namespace
{

constexpr const char* ANA =
    R"({"id":1042,"name":"ana","alias":"Ana","services":[{"type":"guid","id":"7","token":"t","primary":true}]})";

// The text with the user in place of each '$'.
std::string With(std::string text, std::string_view user = ANA)
{
    for (std::size_t place; (place = text.find('$')) != std::string::npos;)
        text.replace(place, 1, user);
    return text;
}

class UserServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    UserServiceTest()
    {
        Start();
        m_users = &Service<UserService>();
        const auto log = [this](std::string_view event) {
            return [this, event](const UserService::UserPointer& user) { Log(event, user ? user->m_alias : "nobody"); };
        };
        m_users->LoginChanged.Add(log("login"));
        m_users->UserModified.Add(log("modified"));
        m_users->FriendsUpdated.Add([this](const UserService::UserList& friends)
                                    { Log("friends", std::to_string(friends.size())); });
        m_server.TakeCalls();
    }

    void Log(std::string_view event, const std::string& value) { m_events += std::string(event) + " " + value + ", "; }
    std::string TakeEvents() { return std::exchange(m_events, {}); }

    UserService* m_users;
    std::string m_events;
};

} // namespace

TEST(User, IsReadAsTheBackEndDescribesIt)
{
    struct Case
    {
        const char* m_json;
        bool m_isRead;
        int m_methods;
        const char* m_primary;
    };
    for (const Case& item : std::initializer_list<Case>{
             {R"({"id":1,"name":"n","alias":"a","services":[5,{"type":"guid","id":5,"primary":false}]})", true, 1,
              "guid"},
             {R"({"id":1,"name":"n","alias":"a","services":[{"type":"x","id":"1","primary":1},
                                                            {"type":"y","id":"1","primary":1}]})",
              true, 2, "y"},
             {R"({"id":1,"name":"n","alias":"a"})", true, 0, ""},
             {R"({"id":1,"name":"n","alias":"a","services":[{"type":"guid"}]})", false, 0, ""},
             {R"({"id":1,"name":"n","alias":5})", false, 0, ""}})
    {
        const Engine::JsonValue json = Engine::JSON::Deserialise(std::string_view(item.m_json));
        const std::optional<User> user = User::Load(*json.As<Engine::JsonDictionary>());
        ASSERT_EQ(user.has_value(), item.m_isRead) << item.m_json;
        if (!user)
            continue;
        EXPECT_EQ(user->m_authServices.size(), std::size_t(item.m_methods)) << item.m_json;
        const UserAuthService* primary = user->PrimaryAuthService();
        EXPECT_EQ(primary ? primary->m_type : "", item.m_primary) << item.m_json;
    }
}

TEST_F(UserServiceTest, CreatesAUserAndSignsIn)
{
    m_server.Answer("/user/login/create", With(R"({"user":$})"));
    const auto created = Await(m_users->CreateAnonymousUser());
    ASSERT_TRUE(created.m_success);
    EXPECT_EQ(created.m_user->PrimaryAuthService()->m_token, "t");
    EXPECT_EQ(m_users->CurrentUser(), nullptr);
    EXPECT_EQ(TakeEvents(), "");

    m_server.Answer("/user/login/login", With(R"({"login":{"user":$,"session_id":"s1"}})"));
    m_server.Answer("/user/login/friendslist", With(R"({"friends":[$]})"));
    const auto login = Await(m_users->Login("guid", "t"));
    EXPECT_TRUE(login.m_success);
    EXPECT_EQ(m_users->CurrentUser(), login.m_user);
    EXPECT_TRUE(m_users->IsCurrentUserAuthenticated());
    EXPECT_TRUE(m_users->CurrentUser()->IsAnonymous());
    EXPECT_EQ(TakeEvents(), "login Ana, ");
    Step();
    EXPECT_EQ(TakeEvents(), "friends 1, ");
    EXPECT_EQ(m_users->CurrentUserFriends().at(0).m_orvaneId, 1042);
    EXPECT_THAT(
        m_server.TakeCalls(), ElementsAre(
                                  R"(/user/login/create {"login":{"type":"guid"}})",
                                  R"(/user/login/login {"login":{"platform":"android","type":"guid","token":"t"}})",
                                  "/user/login/friendslist {}"));
    EXPECT_THAT(m_server.m_requests.back().m_body, testing::HasSubstr(R"("session_id":"s1")"));

    m_users->Logout();
    EXPECT_EQ(TakeEvents(), "login nobody, ");
    EXPECT_TRUE(m_users->CurrentUserFriends().empty());
}

TEST_F(UserServiceTest, StaysWhoItIsAfterABadAnswer)
{
    SignIn();
    const auto before = m_users->CurrentUser();
    for (const std::string& answer :
         {With(R"({"login":{"user":$}})"), With(R"({"login":{"user":$,"session_id":"s2"}})", R"({"id":1})"),
          std::string(R"({"error":{"code":50001,"message":"no"}})")})
    {
        m_server.Answer("/user/login/login", answer);
        const auto login = Await(m_users->Login("guid", "t"));
        EXPECT_FALSE(login.m_success) << answer;
        EXPECT_TRUE(login.m_responseStatus) << answer;
    }
    EXPECT_EQ(m_users->CurrentUser(), before);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(UserServiceTest, ChangesTheCurrentUser)
{
    EXPECT_THROW(Await(m_users->AttachService("google", "g")), AuthorisationRequired);
    SignIn();
    m_server.Answer("/user/alias", R"({"alias":"Bea"})");
    EXPECT_TRUE(Await(m_users->ChangeCurrentUserAlias("Bea?")).m_success);
    EXPECT_EQ(m_users->CurrentUser()->m_alias, "Bea");

    for (const char* path : {"/user/login/attach", "/user/login/upgrade"})
        m_server.Answer(path, With(R"({"login":{"user":$,"session_id":"s2"}})"));
    EXPECT_TRUE(Await(m_users->AttachService("google", "g")).m_success);
    EXPECT_TRUE(Await(m_users->UpgradeUser("google", "g")).m_success);
    EXPECT_EQ(m_users->CurrentUser()->m_sessionId, "s2");
    EXPECT_EQ(TakeEvents(), "modified Ana, modified Ana, ");

    const auto late = m_users->ChangeCurrentUserAlias("Cleo");
    m_users->Logout();
    EXPECT_FALSE(Await(late).m_success);
}

TEST_F(UserServiceTest, GetsANewSessionForTheCallsThatFoundItOver)
{
    m_server.Answer("/user/login/login", With(R"({"login":{"user":$,"session_id":"s1"}})"));
    Await(m_users->Login("guid", "t"));
    Step();
    m_server.TakeCalls();
    TakeEvents();

    m_server.Answer("/user/login/login", With(R"({"login":{"user":$,"session_id":"s2"}})"));
    m_server.Answer("/user/alias", R"({"error":{"code":1100,"message":"There is no such session"}})");
    m_server.Answer("/user/alias", R"({"error":{"code":1101,"message":"The session has ended"}})");
    m_server.Answer("/user/alias", R"({"alias":"Bea"})");
    const auto first = m_users->ChangeCurrentUserAlias("Bea");
    const auto second = m_users->ChangeCurrentUserAlias("Bea");
    EXPECT_TRUE(Await(first).m_success);
    EXPECT_TRUE(Await(second).m_success);
    const std::string change = R"(/user/alias {"alias":"Bea"})";
    const std::string login = R"(/user/login/login {"login":{"platform":"android","type":"guid","token":"t"}})";
    const std::string friends = "/user/login/friendslist {}";
    EXPECT_THAT(m_server.TakeCalls(), ElementsAre(change, change, login, friends, change, change));
    EXPECT_THAT(m_server.m_requests.back().m_body, testing::HasSubstr(R"("session_id":"s2")"));

    // A back-end that goes on refusing is believed.
    m_server.Answer("/user/alias", R"({"error":{"code":1100,"message":"There is no such session"}})");
    using Calls = std::vector<std::string>;
    for (const Calls& calls : {Calls{change, change}, Calls{change, login, friends, change}})
    {
        const auto refused = Await(m_users->ChangeCurrentUserAlias("Bea"));
        EXPECT_EQ(refused.m_responseStatus->m_responseErrorCode, Error::InvalidSession);
        EXPECT_EQ(m_server.TakeCalls(), calls);
        Wait(std::chrono::seconds(10));
    }
}

TEST_F(UserServiceTest, KeepsItsFriendsWhenOneCannotBeRead)
{
    SignIn();
    m_server.Answer("/user/login/friendslist", With(R"({"friends":[$,{"id":5},$]})"));
    const auto result = Await(m_users->UpdateCurrentFriends());
    EXPECT_FALSE(result.m_success);
    EXPECT_EQ(result.m_users.size(), 1U);
    EXPECT_TRUE(m_users->CurrentUserFriends().empty());
    EXPECT_EQ(TakeEvents(), "");
}
