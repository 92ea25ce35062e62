#include "game/online/RealtimeConnectionHandler.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"
#include "game/online/OnlineServices.h"
#include "game/online/RealtimeManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"

namespace Game
{

using Core::Log;
using Core::NetworkState;
using LogID::REALTIME;
using LogID::REALTIME_REQUEST;
using Realtime::ErrorCode;
using Realtime::RequestResult;

namespace
{

bool IsOnline()
{
    return NetworkState::CurrentState() == NetworkState::Status::Online;
}

bool IsWorthRetrying(ErrorCode error)
{
    switch (error)
    {
    case ErrorCode::ServerIssue:
    case ErrorCode::Timeout:
    case ErrorCode::NoConnection:
    case ErrorCode::UserNotFoundInRoom:
        return true;
    default:
        return false;
    }
}

void Report(IErrorReports& reports, std::string_view requestMessage, const RequestResult& failure)
{
    Log::Info(
        REALTIME_REQUEST, "Request '{0}' failed with '{1}' '{2}'", requestMessage, failure.m_errorCode,
        failure.m_errorMessage);
    reports.Report("RoomJoin", Engine::Format("{0}~{1}", int(failure.m_errorCode), failure.m_errorCode));
}

} // namespace

// The message about a failure, while the request is still retried. Closes it when destroyed.
class RealtimeConnectionHandler::OpenMessage
{
public:
    OpenMessage(IConnectionScreens& screens, ConnectionIssue issue)
    {
        issue.m_isOver = [isOver = m_isOver] { return *isOver; };
        m_answer = screens.ShowIssue(std::move(issue));
    }
    OpenMessage(const OpenMessage&) = delete;
    OpenMessage& operator=(const OpenMessage&) = delete;
    ~OpenMessage() { *m_isOver = true; }

    bool IsAnswered() const { return m_answer->IsComplete(); }
    bool IsCancelled() const { return IsAnswered() && !m_answer->Result(); }

private:
    std::shared_ptr<bool> m_isOver = std::make_shared<bool>(false);
    std::optional<Engine::Task<bool>> m_answer;
};

Engine::Task<bool> RealtimeConnectionHandler::SendRequest(std::string requestMessage, Request request, Manner manner)
{
    IConnectionScreens& screens = m_manager.m_services->m_screens;
    const auto isGivenUp = [this, before = m_timesGivenUp] { return m_timesGivenUp != before; };
    std::optional<OpenMessage> message;
    const auto isCancelled = [&message] { return message && message->IsCancelled(); };
    for (int attempts = 0;;)
    {
        Log::Warning(LogID::ONLINE, "Network State is: {0}", NetworkState::CurrentState());
        const bool isOnline = co_await WaitForInternet(isGivenUp);
        if (isGivenUp())
            co_return false;
        if (!isOnline)
        {
            message.reset();
            const ConnectionIssue issue{
                .m_error = ErrorCode::NoConnection,
                .m_canRetry = true,
                .m_debugMessage = "Waiting for internet timed out",
                .m_isOver = [isGivenUp] { return isGivenUp() || IsOnline(); }};
            if (!co_await screens.ShowIssue(issue))
                co_return false;
            continue;
        }

        ++attempts;
        if (manner.m_waitsForConnection && !m_manager.Layer().IsConnected())
        {
            Log::Info(REALTIME_REQUEST, "Request '{0}' is waiting for the room connection...", requestMessage);
            if (!co_await m_manager.ConnectToServer())
                co_return false;
        }

        Log::Info(REALTIME_REQUEST, "Sending request '{0}'...", requestMessage);
        const Engine::Task<RequestResult> attempt = request();
        if (message)
            co_await Engine::Until([&] { return attempt.IsComplete() || isCancelled(); });
        if (isCancelled())
        {
            m_manager.Disconnect(ErrorCode::ManualDisconnection);
            co_return false;
        }
        const RequestResult result = co_await attempt;
        if (result.m_successful)
        {
            Log::Info(REALTIME_REQUEST, "'{0}' Successful", requestMessage);
            co_return true;
        }
        if (result.m_errorCode == ErrorCode::ManualDisconnection) // The player didn't want to wait any more.
            co_return false;
        Report(m_manager.m_services->m_reports, requestMessage, result);

        ConnectionIssue issue{
            .m_error = result.m_errorCode,
            .m_canRetry = IsWorthRetrying(result.m_errorCode),
            .m_debugMessage = result.m_errorMessage,
            .m_isReturn = manner.m_isReturn};
        if (!issue.m_canRetry)
        {
            message.reset();
            if (manner.m_tellsOfRefusal)
                co_await screens.ShowIssue(std::move(issue));
            co_return false;
        }
        if (attempts >= m_maxRetries && (!message || message->IsAnswered()))
            message.emplace(screens, std::move(issue));
        if (co_await Engine::Until([&] { return isGivenUp() || isCancelled(); }, double(m_retryDelay)))
            co_return false;
    }
}

Engine::Task<bool> RealtimeConnectionHandler::WaitForInternet(std::function<bool()> isGivenUp) const
{
    if (IsOnline())
        co_return true;
    Log::Info(REALTIME, "Waiting for internet...");
    for (float elapsed = 0; elapsed < m_retryTimeout && !isGivenUp(); elapsed += Engine::Clock::Current().DeltaTime())
    {
        if (IsOnline())
        {
            Log::Info(REALTIME, "Internet is back!");
            co_return true;
        }
        co_await Engine::NextFrame();
    }
    Log::Info(REALTIME, "Waiting for internet timed out!");
    co_return false;
}

} // namespace Game
