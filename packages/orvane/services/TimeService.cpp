#include "packages/orvane/services/TimeService.h"

#include "engine/time/Clock.h"
#include "packages/core/application/Application.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Orvane
{

using Engine::DateTime;

void TimeService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    m_applicationPaused = {
        Core::Application::ApplicationPaused(), [this](bool paused) { OnApplicationPaused(paused); }};
    m_networkStateChanged = {Core::NetworkState::NetworkStateChanged(), [this](Core::NetworkState::Status status) {
                                 OnNetworkStateChanged(status);
                             }};
    Synchronise(false).Forget();
}

void TimeService::Stop()
{
    m_applicationPaused.Reset();
    m_networkStateChanged.Reset();
}

Engine::Task<> TimeService::Synchronise(bool force)
{
    if (!force && m_reliability == Reliability::TimeReliable)
        co_return;
    const Engine::Task<Response> post = Post("/time", Request::None);
    const Response response = co_await post;
    const auto utc = response.Find<std::int64_t>("utc");
    if (utc)
    {
        const std::int64_t ahead = Core::ToDateTime(*utc).Ticks() - Engine::Clock::Current().UtcNow().Ticks();
        m_localToServerOffset = ahead / DateTime::TicksPerSecond;
        m_reliability = Reliability::TimeReliable;
    }
    else
        LowerTo(Reliability::TimeUnreliableDisconnected);
    Synchronised.Raise(utc.has_value(), utc.value_or(0));
}

DateTime TimeService::ComputedCurrentServerTime() const
{
    const DateTime now = Engine::Clock::Current().UtcNow();
    return Core::ToDateTime(Core::ToEpochTimestamp(now.AddTicks(m_localToServerOffset * DateTime::TicksPerSecond)));
}

void TimeService::OnApplicationPaused(bool paused)
{
    LowerTo(Reliability::TimeUnreliableLostFocus);
    if (!paused)
        Synchronise(false).Forget();
}

void TimeService::OnNetworkStateChanged(Core::NetworkState::Status status)
{
    if (status == Core::NetworkState::Status::Offline)
        LowerTo(Reliability::TimeUnreliableDisconnected);
    else
        Synchronise(false).Forget();
}

} // namespace Orvane
