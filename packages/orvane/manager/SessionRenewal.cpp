#include "packages/orvane/manager/SessionRenewal.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"

namespace Orvane
{

Engine::Task<ErrorResponses> SessionRenewal::ConsumeAsync()
{
    constexpr double OnTheirWay = 5; // Seconds in which calls may still be refused for the session before.
    constexpr double Patience = 30;

    auto* users = m_manager ? m_manager->GetService<UserService>() : nullptr;
    const UserService::UserPointer user = users ? users->CurrentUser() : nullptr;
    const UserAuthService* login = user ? user->PrimaryAuthService() : nullptr;
    if (!login)
        co_return ErrorResponses::Continue;

    const double now = Engine::Clock::Current().RealtimeSinceStartup();
    if (!m_signIn || (m_signIn->IsComplete() && now - m_begin > OnTheirWay))
    {
        m_begin = now;
        m_signIn = users->Login(login->m_type, login->m_token);
    }
    const auto signIn = *m_signIn;
    const bool hasEnded = co_await Engine::Until([signIn] { return signIn.IsComplete(); }, Patience);
    const bool isSignedIn = hasEnded && signIn.Result().m_success;
    co_return isSignedIn ? ErrorResponses::Retry : ErrorResponses::Continue;
}

} // namespace Orvane
