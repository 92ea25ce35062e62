#include "game/online/OnlineServiceManager.h"

#include "engine/async/FrameLoop.h"
#include "game/online/RIROBootException.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using Engine::Task;
using Orvane::UserService;
using Realtime::ErrorCode;

namespace
{

constexpr float RetryDelay = 2; // Seconds.

} // namespace

Task<bool> OnlineServiceManager::Initialise(Orvane::OrvaneManager& orvane)
{
    using enum Core::NetworkState::Status;
    Log::Info(LogID::ONLINE, "Initialise");
    m_isOnline = false;
    if (Core::NetworkState::CurrentState() == Unknown) // The device reports it a moment after the start.
        co_await Engine::NextFrame();
    while (Core::NetworkState::CurrentState() != Online)
    {
        m_problem = "Waiting for internet timed out";
        const Task<bool> retry =
            AskToRetry(ErrorCode::NoConnection, [] { return Core::NetworkState::CurrentState() == Online; });
        if (!co_await retry)
            co_return false;
        co_await Engine::Delay(RetryDelay);
    }
    Log::Info(LogID::ONLINE, "OnlineServicesManager - InitServices");
    for (;;)
    {
        const ErrorCode error = co_await SignInToOrvane(orvane);
        if (error == ErrorCode::None && orvane.IsReady()) // The phone may have changed its network meanwhile.
            break;
        if (error != ErrorCode::None &&
            !co_await AskToRetry(error, [&] { return error == ErrorCode::NoConnection && orvane.IsReady(); }))
            co_return false;
        orvane.Connect().Forget(); // By itself it tries only now and then.
    }
    if (m_user->m_orvaneId == 0)
        throw RIROBootException("Orvane ID - not available");
    Log::Info(LogID::ONLINE, "OnlineServicesManager - Finished InitServices");
    m_isOnline = true;
    m_onReadyStateChanged.Raise();
    co_return true;
}

Task<bool> OnlineServiceManager::AskToRetry(ErrorCode error, std::function<bool()> isOver)
{
    Log::Error(LogID::ONLINE, "{0}", m_problem);
    return m_screens.ShowIssue(
        {.m_error = error,
         .m_canRetry = true,
         .m_debugMessage = m_problem,
         .m_canCancel = false,
         .m_isOver = std::move(isOver)});
}

Task<ErrorCode> OnlineServiceManager::SignInToOrvane(Orvane::OrvaneManager& orvane)
{
    if (!co_await Engine::Until([&orvane] { return orvane.IsReady(); }, RetryDelay))
    {
        m_problem = "Waiting for Orvane to Handshake. No Internet?";
        co_return ErrorCode::NoConnection;
    }
    m_users = orvane.GetService<UserService>();
    UserService& users = *m_users;
    if (!RIROSave::HasAccount())
    {
        Log::Info(LogID::ONLINE, "Creating new user");
        if (!co_await CreateNewUser(users))
            co_return ErrorCode::Exception;
    }
    Log::Info(LogID::ONLINE, "Logging in");
    co_return co_await Login(users) ? ErrorCode::None : ErrorCode::InvalidAuthentication;
}

Task<bool> OnlineServiceManager::CreateNewUser(UserService& users)
{
    const Task<UserService::UserOpCompleted> create = users.CreateAnonymousUser();
    const UserService::UserOpCompleted created = co_await create;
    const Orvane::UserAuthService* login = created.m_success ? created.m_user->PrimaryAuthService() : nullptr;
    if (!login)
    {
        m_problem = "Orvane failed to create new user. Status: " + ToText(created.m_responseStatus);
        co_return false;
    }
    PlayerProfile::SetString(RIROSave::SESSION_KEY, login->m_token);
    PlayerProfile::SetLong(RIROSave::ACCOUNT_ID_KEY, created.m_user->m_orvaneId);
    PlayerProfile::Save();
    co_return true;
}

Task<bool> OnlineServiceManager::Login(UserService& users)
{
    const UserService::UserOpCompleted completed = co_await users.Login(
        std::string(Orvane::UserAuthService::GUID), PlayerProfile::GetString(RIROSave::SESSION_KEY, ""));
    if (!completed.m_success)
    {
        m_problem = "Failed to log into orvane. Status: " + ToText(completed.m_responseStatus);
        co_return false;
    }
    m_user = completed.m_user;
    m_player.SignIn(PlayerId(m_user->m_orvaneId), m_name.empty() ? m_user->m_alias : m_name);
    Log::Info(LogID::ONLINE, "Hello {0}", m_player.Name());
    co_return true;
}

Task<bool> OnlineServiceManager::ChangeName(std::string name)
{
    Log::Info(LogID::ONLINE, "Changing name to {0}", name);
    const UserService::UserOpCompleted changed = co_await m_users->ChangeCurrentUserAlias(std::move(name));
    if (!changed.m_success)
        co_return false;
    m_name.clear();
    m_player.SignIn(m_player.Id(), changed.m_user->m_alias);
    co_return true;
}

} // namespace Game
