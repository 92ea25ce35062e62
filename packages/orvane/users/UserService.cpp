#include "packages/orvane/users/UserService.h"

#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/users/AuthService.h"

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

namespace
{

// Callers need a way to sign in again, so that an account without one is none.
UserService::UserPointer LoadUser(const JsonDictionary* data)
{
    const auto* userData = data ? data->Find<JsonDictionary>("user") : nullptr;
    std::optional<User> user = userData ? User::Load(*userData) : std::nullopt;
    return user && user->PrimaryAuthService() ? std::make_shared<User>(*std::move(user)) : nullptr;
}

} // namespace

void UserService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    m_serviceManager = &serviceManager;
}

// ---- The current user ----------------------------------------------------------------------------------------------

void UserService::SetCurrentUser(UserPointer user)
{
    m_currentUser = std::move(user);
    m_currentUserFriends.clear();
    UpdateCurrentFriends().Forget();
}

void UserService::Logout()
{
    m_currentUser.reset();
    m_currentUserFriends.clear();
    LoginChanged.Raise(nullptr);
}

Task<UserService::UserOpCompleted> UserService::ChangeCurrentUserAlias(std::string alias)
{
    const Response response = co_await Post("/user/alias", Request::RequireAuth, {{"alias", std::move(alias)}});
    const auto* newAlias = response.Find<std::string>("alias");
    const bool isChanged = newAlias && m_currentUser; // They may have been signed out meanwhile.
    if (isChanged)
        m_currentUser->m_alias = *newAlias;
    co_return UserOpCompleted{isChanged, m_currentUser, response.Status()};
}

Task<UserService::UserListOpCompleted> UserService::UpdateCurrentFriends()
{
    const Response response = co_await Post("/user/login/friendslist", Request::RequireAuth);
    UserListOpCompleted result{.m_responseStatus = response.Status()};
    const auto* friends = response.Find<Engine::JsonList>("friends");
    if (!friends)
        co_return result;

    for (const JsonDictionary* data : Helpers::ObjectsIn(friends))
    {
        std::optional<User> user = User::Load(*data);
        if (!user || !user->PrimaryAuthService())
            co_return result;
        result.m_users.push_back(*std::move(user));
    }
    result.m_success = true;
    m_currentUserFriends = result.m_users;
    FriendsUpdated.Raise(result.m_users);
    co_return result;
}

// ---- Accounts ------------------------------------------------------------------------------------------------------

Task<UserService::UserOpCompleted> UserService::CreateAnonymousUser()
{
    return Create({{"type", UserAuthService::GUID}});
}

Task<UserService::UserOpCompleted> UserService::CreateAuthenticatedUser(std::string authType, std::string authToken)
{
    return Create({{"type", std::move(authType)}, {"token", std::move(authToken)}});
}

Task<UserService::UserOpCompleted> UserService::Create(JsonDictionary login)
{
    const Response response = co_await Post("/user/login/create", Request::None, {{"login", std::move(login)}});
    UserPointer user = LoadUser(response.Data());
    co_return UserOpCompleted{user != nullptr, user, response.Status()};
}

Task<UserService::UserOpCompleted> UserService::Login(std::string authType, std::string authToken)
{
    return SignIn(
        "/user/login/login", IsCurrentUserAuthenticated() ? Request::RequireAuth : Request::None,
        {{"platform", "android"}, {"type", std::move(authType)}, {"token", std::move(authToken)}}, LoginChanged);
}

Task<std::optional<User>> UserService::CreateNetflixUser(std::string gamerProfileId, std::string netflixAccessToken)
{
    auto* accounts = m_serviceManager->GetService<AuthService>();
    if (!accounts)
        return Engine::CompletedTask(std::optional<User>());
    return accounts->Create(AuthIdentity::FromNetflix(std::move(gamerProfileId), std::move(netflixAccessToken)));
}

Task<std::optional<AuthResult>> UserService::Login(AuthIdentity::AppleGameCentreParams params)
{
    return LoginBy(AuthIdentity::FromAppleGameCentre(std::move(params)), "android");
}

Task<std::optional<AuthResult>>
UserService::LoginNetflix(std::string gamerProfileId, std::string netflixAccessToken, std::string platform)
{
    return LoginBy(
        AuthIdentity::FromNetflix(std::move(gamerProfileId), std::move(netflixAccessToken)), std::move(platform));
}

Task<std::optional<AuthResult>> UserService::LoginBy(AuthIdentity identity, std::string platform)
{
    auto* accounts = m_serviceManager->GetService<AuthService>();
    if (!accounts)
        return Engine::CompletedTask(std::optional<AuthResult>());
    return accounts->Login(std::move(identity), std::move(platform));
}

Task<UserService::UserOpCompleted> UserService::AttachService(std::string authType, std::string authToken)
{
    return SignIn(
        "/user/login/attach", Request::RequireAuth, {{"type", std::move(authType)}, {"token", std::move(authToken)}},
        UserModified);
}

Task<UserService::UserOpCompleted> UserService::UpgradeUser(std::string authType, std::string authToken)
{
    return SignIn(
        "/user/login/upgrade", Request::RequireAuth, {{"type", std::move(authType)}, {"token", std::move(authToken)}},
        UserModified);
}

Task<UserService::UserOpCompleted> UserService::SignIn(
    std::string_view path, std::uint32_t options, JsonDictionary login,
    const Engine::Event<const UserPointer&>& changed)
{
    const Response response = co_await Post(path, options, {{"login", std::move(login)}});
    const auto* result = response.Find<JsonDictionary>("login");
    const auto* sessionId = result ? result->Find<std::string>("session_id") : nullptr;
    const UserPointer user = LoadUser(result);
    if (!user || !sessionId)
        co_return UserOpCompleted{.m_responseStatus = response.Status()};

    user->m_sessionId = *sessionId;
    SetCurrentUser(user);
    changed.Raise(user);
    co_return UserOpCompleted{true, user, response.Status()};
}

} // namespace Orvane
