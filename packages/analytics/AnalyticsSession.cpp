#include "packages/analytics/AnalyticsSession.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "packages/analytics/AnalyticEvent.h"
#include "packages/analytics/AnalyticsStorage.h"
#include "packages/analytics/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

#include <cmath>

namespace Telemetry
{

using Engine::DateTime;

namespace
{

constexpr std::string_view SESSION_KEY = "analytics_session";
constexpr std::int64_t SESSION_TIMEOUT_SECONDS = 60;
constexpr std::int64_t TicksPerDay = 86'400 * DateTime::TicksPerSecond;
constexpr std::int64_t FileTimeTicks = 504'911'232'000'000'000; // Of the year 1601, from which saved times count.
constexpr std::int64_t NoTime = -1;

DateTime Now()
{
    return Engine::Clock::Current().UtcNow();
}

std::string MakeId()
{
    Engine::Random random; // Of its own: the game's is part of what happens there.
    std::string id = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    for (char& digit : id)
        if (digit == 'x')
            digit = "0123456789abcdef"[random.Range(0, 16)];
    return id;
}

} // namespace

void AnalyticsSession::SavedTime::Visit(Engine::Archive& archive)
{
    std::int64_t value = m_time ? m_time->Ticks() - FileTimeTicks : NoTime;
    archive.Field("value", value);
    m_time = value == NoTime ? std::nullopt : std::optional(DateTime(value + FileTimeTicks, DateTime::Kind::Utc));
}

void AnalyticsSession::Record::Visit(Engine::Archive& archive)
{
    archive.Field("StartTime", m_startTime);
    archive.Field("StopTime", m_stopTime);
    archive.Field("PreStartTime", m_preStartTime);
    archive.Field("LastActiveDay", m_lastActiveDay);
    archive.Field("CohortDate", m_cohortDate);
    archive.Field("SessionId", m_sessionId);
    archive.Field("SessionPlayDuration", m_sessionPlayDuration);
    archive.Field("TotalSession", m_totalSessions);
    archive.Field("ActiveDays", m_activeDays);
    archive.Field("LifetimePlayDuration", m_lifetimePlayDuration);
}

// ---- Sessions ------------------------------------------------------------------------------------------------------

void AnalyticsSession::Boot()
{
    m_record = Engine::FromJson<Record>(Core::ReadForeignJson(m_storage.GetString(SESSION_KEY)));
    if (m_record.m_sessionId.empty())
        StartSession();
    else
        Resume();
}

void AnalyticsSession::Resume()
{
    if (m_isRunning || m_record.m_sessionId.empty())
        return;
    const std::int64_t pause = Now().Ticks() - m_record.m_stopTime.m_time.value_or(Now()).Ticks();
    if (pause <= SESSION_TIMEOUT_SECONDS * DateTime::TicksPerSecond)
        return ResumeSession();
    StopSession();
    StartSession();
}

void AnalyticsSession::Pause()
{
    if (!m_isRunning)
        return;
    m_record.m_sessionPlayDuration = SecondsThisSession();
    m_record.m_stopTime.m_time = Now();
    m_isRunning = false;
    OnSessionStateChange.Raise(State::Paused);
    m_storage.SetString(SESSION_KEY, Engine::JSON::Serialise(Engine::ToJson(m_record)));
}

void AnalyticsSession::StartSession()
{
    m_record.m_startTime.m_time = m_record.m_preStartTime.m_time = Now();
    m_record.m_stopTime.m_time.reset();
    m_record.m_sessionId = MakeId();
    m_record.m_sessionPlayDuration = 0;
    ++m_record.m_totalSessions;
    if (!m_record.m_cohortDate.m_time)
        m_record.m_cohortDate.m_time = Now();
    m_isRunning = true;
    CountActiveDay();
    OnSessionStateChange.Raise(State::Started);
    m_hasColdBooted = true;
}

void AnalyticsSession::ResumeSession()
{
    m_record.m_preStartTime.m_time = Now();
    m_isRunning = true;
    CountActiveDay();
    Core::Log::Info(
        LogID::ANALYTICS, "Session elapsed time is: {0}: Lifetime: {1}", m_record.m_sessionPlayDuration,
        OverallPlayTime());
    OnSessionStateChange.Raise(State::Resumed);
}

void AnalyticsSession::StopSession()
{
    m_record.m_lifetimePlayDuration += m_record.m_sessionPlayDuration;
    OnSessionStateChange.Raise(State::Stopped);
}

void AnalyticsSession::CountActiveDay()
{
    const DateTime today = Now().AddTicks(-(Now().Ticks() % TicksPerDay));
    std::optional<DateTime>& last = m_record.m_lastActiveDay.m_time;
    if (last && today <= *last)
        return;
    last = today;
    ++m_record.m_activeDays;
}

// ---- What is known of them -----------------------------------------------------------------------------------------

std::string AnalyticsSession::CohortDate() const
{
    const std::optional<DateTime>& date = m_record.m_cohortDate.m_time;
    return date ? Engine::Format("{0:yyyy-MM-dd HH:mm:ss.fff}", *date) : "null";
}

std::int64_t AnalyticsSession::SecondsThisSession() const
{
    if (!m_isRunning)
        return m_record.m_sessionPlayDuration;
    const std::int64_t ticks = Now().Ticks() - m_record.m_preStartTime.m_time->Ticks();
    const std::int64_t elapsed = std::llrint(double(ticks) / double(DateTime::TicksPerSecond));
    // Whoever sets their clock back hasn't played less than nothing.
    return m_record.m_sessionPlayDuration + std::max<std::int64_t>(elapsed, 0);
}

void AnalyticsSession::AttachCommonSegmentationParams(AnalyticEvent& event) const
{
    if (m_record.m_sessionId.empty())
        return;
    event.Add("ov:PlayTime", OverallPlayTime());
    event.Add("ov:Sessions", m_record.m_totalSessions);
    event.Add("ov:ActiveDays", m_record.m_activeDays);
    event.Add("ov:Cohort", CohortDate());
}

} // namespace Telemetry
