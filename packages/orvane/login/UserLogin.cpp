#include "packages/orvane/login/UserLogin.h"

namespace Orvane::UserLogin
{

using Engine::Task;

namespace
{

using Operation = Task<UserService::UserOpCompleted> (UserService::*)(std::string, std::string);

// Empty when the player could not prove it.
Task<std::string> Authenticate(Services services, std::string provider)
{
    AuthServiceHandler* handler = services.m_providers.GetAuthService(provider);
    if (!handler)
        co_return "";
    co_return co_await handler->AuthenticateUser(true);
}

Task<Result> Call(Services services, Operation operation, std::string provider, std::string token)
{
    if (token.empty())
        co_return Result();
    const UserService::UserOpCompleted completed =
        co_await (services.m_users.*operation)(std::move(provider), std::move(token));
    if (completed.m_success)
        co_return Result{true, completed.m_user};
    co_return Result{.m_responseStatus = completed.m_responseStatus};
}

Task<Result> AuthenticateAndCall(Services services, Operation operation, std::string provider)
{
    const std::string token = co_await Authenticate(services, provider);
    co_return co_await Call(services, operation, provider, token);
}

bool IsAnonymousUserLoggedIn(const UserService& users)
{
    return users.IsCurrentUserAuthenticated() && users.CurrentUser()->IsAnonymous();
}

bool IsTokenInvalid(const Result& result)
{
    const Error error = result.m_responseStatus ? result.m_responseStatus->m_responseErrorCode : Error::None;
    return error == Error::InvalidGoogleToken || error == Error::InvalidFacebookToken;
}

} // namespace

Task<Result> AutoLogin(Services services, UserService::UserPointer user, bool reAuthenticate)
{
    if (!user)
    {
        const UserService::UserOpCompleted created = co_await services.m_users.CreateAnonymousUser();
        if (!created.m_success)
            co_return Result{.m_responseStatus = created.m_responseStatus};
        user = created.m_user;
    }
    const UserAuthService* primary = user->PrimaryAuthService();
    if (!primary)
        co_return Result();

    const Result result = co_await Call(services, &UserService::Login, primary->m_type, primary->m_token);
    if (!reAuthenticate || !IsTokenInvalid(result))
        co_return result;
    co_return co_await AuthenticateAndCall(services, &UserService::Login, primary->m_type);
}

Task<Result> SimpleLogin(Services services, std::string provider)
{
    return AuthenticateAndCall(services, &UserService::Login, std::move(provider));
}

Task<Result> Upgrade(Services services, std::string provider)
{
    if (!IsAnonymousUserLoggedIn(services.m_users))
        co_return Result();
    co_return co_await AuthenticateAndCall(services, &UserService::UpgradeUser, provider);
}

Task<Result> Attach(Services services, std::string provider)
{
    return AuthenticateAndCall(services, &UserService::AttachService, std::move(provider));
}

Task<Result> SignInWith(Services services, std::string provider)
{
    const std::string token = co_await Authenticate(services, provider);
    const Result result = co_await Call(services, &UserService::Login, provider, token);
    if (result.m_success || token.empty())
        co_return result;

    const bool isUpgrade = IsAnonymousUserLoggedIn(services.m_users);
    const Result made = co_await Call(
        services, isUpgrade ? &UserService::UpgradeUser : &UserService::CreateAuthenticatedUser, provider, token);
    if (isUpgrade || !made.m_success)
        co_return made;
    co_return co_await Call(services, &UserService::Login, provider, token);
}

} // namespace Orvane::UserLogin
