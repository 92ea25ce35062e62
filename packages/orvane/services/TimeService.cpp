#include "packages/orvane/services/TimeService.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"
#include "packages/core/application/Application.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Orvane
{

using Engine::DateTime;

namespace
{

constexpr float SecondsBetweenTries = 10;

struct ServerClock
{
    using Reliability = TimeService::Reliability;

    // What the device's clock would say if nobody had changed it since.
    DateTime DeviceTime() const
    {
        const Engine::Clock& clock = Engine::Clock::Current();
        return m_deviceTime ? m_deviceTime->AddTicks((clock.Ticks() - m_measuredFrom).count() / 100) : clock.UtcNow();
    }
    void LowerTo(Reliability reliability) { m_reliability = std::min(m_reliability, reliability); }

    std::int64_t m_localToServerOffset = 0;
    Reliability m_reliability = Reliability::NoTime;
    std::optional<DateTime> m_deviceTime; // When the back-end told its time, and the same moment's ticks.
    std::chrono::nanoseconds m_measuredFrom{};
};
const Engine::ApplicationState<ServerClock> s_clock;

// In seconds since 1970. What is no sensible date is no answer.
std::optional<std::int64_t> ReadTime(const Response& response)
{
    constexpr double Earliest = 946'684'800; // The year 2000.
    constexpr double Latest = 7'258'118'400; // The year 2200.
    const auto utc = response.Find<double>("utc");
    return utc && *utc >= Earliest && *utc <= Latest ? response.Find<std::int64_t>("utc") : std::nullopt;
}

} // namespace

DateTime TimeService::ComputedCurrentServerTime()
{
    return Core::ToDateTime(Core::ToEpochTimestamp(s_clock->DeviceTime()) + s_clock->m_localToServerOffset);
}

std::int64_t TimeService::LocalToServerOffset()
{
    return s_clock->m_localToServerOffset;
}

TimeService::Reliability TimeService::ServerTimeReliability()
{
    return s_clock->m_reliability;
}

void TimeService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    m_applicationPaused = {
        Core::Application::ApplicationPaused(), [this](bool paused) { OnApplicationPaused(paused); }};
    m_networkStateChanged = {Core::NetworkState::NetworkStateChanged(), [this](Core::NetworkState::Status status) {
                                 OnNetworkStateChanged(status);
                             }};
    m_isRunning = true;
    KeepSynchronised().Forget();
}

void TimeService::Stop()
{
    m_isRunning = false;
    m_applicationPaused.Reset();
    m_networkStateChanged.Reset();
}

Engine::Task<> TimeService::KeepSynchronised()
{
    while (m_isRunning)
    {
        Synchronise(false).Forget();
        co_await Engine::DelayRealtime(SecondsBetweenTries);
    }
}

Engine::Task<> TimeService::Synchronise(bool force)
{
    if (!force && s_clock->m_reliability == Reliability::TimeReliable)
        co_return;
    const Response response = co_await Post("/time", Request::None);
    const std::optional<std::int64_t> utc = ReadTime(response);
    if (utc)
    {
        const Engine::Clock& clock = Engine::Clock::Current();
        s_clock->m_deviceTime = clock.UtcNow();
        s_clock->m_measuredFrom = clock.Ticks();
        const std::int64_t ahead = Core::ToDateTime(*utc).Ticks() - s_clock->m_deviceTime->Ticks();
        s_clock->m_localToServerOffset = ahead / DateTime::TicksPerSecond;
        s_clock->m_reliability = Reliability::TimeReliable;
    }
    else
        s_clock->LowerTo(Reliability::TimeUnreliableDisconnected);
    Synchronised.Raise(utc.has_value(), utc.value_or(0));
}

void TimeService::OnApplicationPaused(bool paused)
{
    s_clock->LowerTo(Reliability::TimeUnreliableLostFocus);
    if (!paused)
        Synchronise(false).Forget();
}

void TimeService::OnNetworkStateChanged(Core::NetworkState::Status status)
{
    if (status == Core::NetworkState::Status::Offline)
        s_clock->LowerTo(Reliability::TimeUnreliableDisconnected);
    else
        Synchronise(false).Forget();
}

} // namespace Orvane
