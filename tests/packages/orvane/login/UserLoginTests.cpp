#include "packages/orvane/login/UserLogin.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;

namespace
{

std::string Account(std::string_view type)
{
    return Engine::Format(
        R"("user":{{"id":1042,"name":"n","alias":"a","services":[{{"type":"{0}","id":"1","token":"old","primary":true}}]}})",
        type);
}

class Provider : public AuthServiceHandler
{
public:
    std::string_view AuthServiceName() const override { return "google"; }
    Engine::Task<std::string> AuthenticateUser(bool) override { co_return m_token; }

    std::string m_token = "new";
};

class UserLoginTest : public OrvaneTesting::OrvaneTest
{
protected:
    UserLoginTest()
        : m_provider(Engine::GameObject::Create("Provider").AddComponent<Provider>()),
          m_services(StartServices())
    {
        AuthServiceManager::Instance()->m_authServiceHandlers = {&m_provider};
        m_application.Step();
        for (const char* path : {"login", "attach", "upgrade"})
            m_server.Answer(std::string("/user/login/") + path, "{" + LoginOf("guid") + "}");
        m_server.Answer("/user/login/create", "{" + Account("guid") + "}");
        m_server.TakeCalls();
    }

    UserLogin::Services StartServices()
    {
        Start();
        return {Service<UserService>(), *AuthServiceManager::Instance()};
    }

    static std::string LoginOf(std::string_view type) { return R"("login":{"session_id":"s1",)" + Account(type) + "}"; }

    // The steps, without what the arguments show.
    std::string Run(const Engine::Task<UserLogin::Result>& login)
    {
        std::string steps = Await(login).m_success ? "" : "failed:";
        for (const std::string& call : m_server.TakeCalls())
            if (const std::string_view path = std::string_view(call).substr(0, call.find(' ')); !path.ends_with("list"))
                steps.append(" ").append(path.substr(12)).append(call.find("\"new\"") == std::string::npos ? "" : "*");
        return steps;
    }

    Provider& m_provider;
    UserLogin::Services m_services;
};

} // namespace

TEST_F(UserLoginTest, SignsInAutomatically)
{
    EXPECT_EQ(Run(UserLogin::AutoLogin(m_services)), " create login");

    const auto user = std::make_shared<User>();
    user->m_authServices = {{"google", "1", "old"}};
    user->m_primaryAuthService = 0;
    for (const auto& [code, steps] : {std::pair(1210, " login login*"), std::pair(1001, "failed: login")})
    {
        m_server.Answer("/user/login/login", Engine::Format(R"({{"error":{{"code":{0},"message":""}}}})", code));
        if (code == 1210)
            m_server.Answer("/user/login/login", "{" + LoginOf("google") + "}");
        EXPECT_EQ(Run(UserLogin::AutoLogin(m_services, user)), steps);
    }
}

TEST_F(UserLoginTest, SignsInByAProvider)
{
    EXPECT_EQ(Run(UserLogin::Upgrade(m_services, "google")), "failed:") << "nobody is signed in";
    EXPECT_EQ(Run(UserLogin::SimpleLogin(m_services, "google")), " login*");
    EXPECT_EQ(Run(UserLogin::Attach(m_services, "google")), " attach*");
    EXPECT_EQ(Run(UserLogin::Upgrade(m_services, "google")), " upgrade*");
    EXPECT_EQ(Run(UserLogin::SimpleLogin(m_services, "facebook")), "failed:");

    const std::string refusal = R"({"error":{"code":50001,"message":""}})";
    m_server.Answer("/user/login/login", refusal);
    EXPECT_EQ(Run(UserLogin::SignInWith(m_services, "google")), " login* upgrade*");
    Service<UserService>().Logout();
    m_server.Answer("/user/login/login", refusal);
    m_server.Answer("/user/login/login", "{" + LoginOf("google") + "}");
    EXPECT_EQ(Run(UserLogin::SignInWith(m_services, "google")), " login* create* login*");
    m_provider.m_token.clear();
    EXPECT_EQ(Run(UserLogin::SignInWith(m_services, "google")), "failed:");
}

TEST_F(UserLoginTest, SignsOutWhoseTokenWasTakenBack)
{
    std::string invalidated;
    AuthServiceManager::Instance()->AuthTokenInvalidated.Add([&](const std::string& service, const std::string& token)
                                                             { invalidated += service + " " + token + ", "; });
    Run(UserLogin::SimpleLogin(m_services, "google"));
    m_provider.AuthTokenInvalidated.Raise("t1");
    EXPECT_TRUE(m_services.m_users.CurrentUser()) << "signed in as a guid user";

    m_server.Answer("/user/login/login", "{" + LoginOf("google") + "}");
    Run(UserLogin::SimpleLogin(m_services, "google"));
    m_provider.AuthTokenInvalidated.Raise("t2");
    EXPECT_FALSE(m_services.m_users.CurrentUser());
    EXPECT_EQ(invalidated, "google t1, google t2, ");
}
