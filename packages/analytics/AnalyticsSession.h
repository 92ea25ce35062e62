#pragma once

#include "engine/events/Event.h"
#include "engine/time/DateTime.h"

#include <optional>
#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Telemetry
{

class AnalyticEvent;
class AnalyticsStorage;

// How long and how often somebody plays. A session outlives short breaks, also when the application was killed in one.
class AnalyticsSession
{
public:
    // The storage has to outlive it.
    explicit AnalyticsSession(AnalyticsStorage& storage) : m_storage(storage) {}

    // Goes on with the last session, or starts a new one. Nothing else does anything before.
    void Boot();
    void Pause(); // Everything is in the storage then.
    void Resume();

    enum class State
    {
        Started,
        Paused,
        Resumed,
        Stopped
    };
    Engine::Event<State> OnSessionStateChange;

    const std::string& SessionId() const { return m_record.m_sessionId; } // Empty before the boot.
    bool HasColdBooted() const { return m_hasColdBooted; }                // A session has begun in this run.
    std::string CohortDate() const; // When the player's first session began: "2026-01-31 12:00:00.000".
    std::int32_t TotalSessions() const { return m_record.m_totalSessions; }
    std::int32_t ActiveDays() const { return m_record.m_activeDays; } // On which the player has played.
    std::int64_t SecondsThisSession() const;
    std::int64_t OverallPlayTime() const { return m_record.m_lifetimePlayDuration + SecondsThisSession(); }

    void AttachCommonSegmentationParams(AnalyticEvent& event) const;

private:
    struct SavedTime
    {
        std::optional<Engine::DateTime> m_time; // In UTC.

        void Visit(Engine::Archive& archive);
    };
    struct Record
    {
        SavedTime m_startTime;
        SavedTime m_stopTime;
        SavedTime m_preStartTime; // Since when the player plays without a break.
        SavedTime m_lastActiveDay;
        SavedTime m_cohortDate;
        std::string m_sessionId;
        std::int64_t m_sessionPlayDuration = 0; // Until the last break, in seconds.
        std::int32_t m_totalSessions = 0;
        std::int32_t m_activeDays = 0;
        std::int64_t m_lifetimePlayDuration = 0; // Of the sessions before.

        void Visit(Engine::Archive& archive);
    };

    void StartSession();
    void ResumeSession();
    void StopSession();
    void CountActiveDay();

    AnalyticsStorage& m_storage;
    Record m_record;
    bool m_isRunning = false;
    bool m_hasColdBooted = false;
};

} // namespace Telemetry
