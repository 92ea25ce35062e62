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

Engine::Task<bool> RealtimeConnectionHandler::SendRequest(
    std::string requestMessage, Request request, bool waitForConnection, bool isReturn)
{
    IConnectionScreens& screens = m_manager.m_services->m_screens;
    const int timesGivenUp = m_timesGivenUp;
    for (int attempts = 0;;)
    {
        Log::Warning(LogID::ONLINE, "Network State is: {0}", NetworkState::CurrentState());
        const bool isOnline = co_await WaitForInternet();
        if (timesGivenUp != m_timesGivenUp)
            co_return false;
        if (!isOnline)
        {
            const ConnectionIssue issue{
                .m_error = ErrorCode::NoConnection,
                .m_canRetry = true,
                .m_debugMessage = "Waiting for internet timed out",
                .m_isOver = [] { return NetworkState::CurrentState() == NetworkState::Status::Online; }};
            if (!co_await screens.ShowIssue(issue))
                co_return false;
            continue;
        }

        ++attempts;
        if (waitForConnection && !m_manager.Layer().IsConnected())
        {
            Log::Info(REALTIME_REQUEST, "Request '{0}' is waiting for the room connection...", requestMessage);
            if (!co_await m_manager.ConnectToServer())
                co_return false;
        }

        Log::Info(REALTIME_REQUEST, "Sending request '{0}'...", requestMessage);
        const RequestResult result = co_await request();
        if (result.m_successful)
        {
            Log::Info(REALTIME_REQUEST, "'{0}' Successful", requestMessage);
            co_return true;
        }
        if (result.m_errorCode == ErrorCode::ManualDisconnection) // The player didn't want to wait any more.
            co_return false;
        Report(m_manager.m_services->m_reports, requestMessage, result);

        const bool canRetry = IsWorthRetrying(result.m_errorCode);
        if (!canRetry || attempts >= m_maxRetries)
        {
            const ConnectionIssue issue{
                .m_error = result.m_errorCode,
                .m_canRetry = canRetry,
                .m_debugMessage = result.m_errorMessage,
                .m_isReturn = isReturn};
            if (!co_await screens.ShowIssue(issue) || !canRetry)
                co_return false;
        }
        co_await Engine::Delay(m_retryDelay);
    }
}

Engine::Task<bool> RealtimeConnectionHandler::WaitForInternet() const
{
    if (NetworkState::CurrentState() == NetworkState::Status::Online)
        co_return true;
    Log::Info(REALTIME, "Waiting for internet...");
    for (float elapsed = 0; elapsed < m_retryTimeout; elapsed += Engine::Clock::Current().DeltaTime())
    {
        if (NetworkState::CurrentState() == NetworkState::Status::Online)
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
