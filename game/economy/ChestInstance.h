#pragma once

#include "engine/time/DateTime.h"

#include <chrono>
#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

struct ChestDefinition;
struct TimerSettings;

// The time until a chest can be opened, on the back-end's clock. It goes on while the game is closed.
class ChestTracker
{
public:
    ChestTracker() = default;
    explicit ChestTracker(float timeToOpen) : m_timeToOpen(timeToOpen) {}

    // Also once more when it has completed.
    void BeginTracking();
    // Nothing while it doesn't run.
    void ReduceTime(std::int32_t seconds);
    void Complete();
    // After a time on the phone's own clock, which was ahead: no chest takes longer than its time.
    void CorrectStart();

    bool HasCompleted() const { return m_hasStarted && TimeRemaining().count() <= 0; }
    bool IsRunning() const { return m_hasStarted && !HasCompleted(); }
    // Negative behind the end; without meaning before the start.
    std::chrono::milliseconds TimeRemaining() const;
    std::chrono::milliseconds GetTotalTime() const;
    Engine::DateTime EndTime() const { return m_endTime; }

    void Visit(Engine::Archive& archive);

private:
    Engine::DateTime m_startTime;
    Engine::DateTime m_endTime;
    float m_timeToOpen = 0; // In seconds.
    bool m_hasStarted = false;
};

// A chest that the player has, but hasn't opened yet.
class ChestInstance
{
public:
    ChestInstance() = default;
    // Takes the chest's own time unless there is another, in seconds.
    explicit ChestInstance(const ChestDefinition& chestDefinition, float overrideTime = -1);

    const std::string& ChestID() const { return m_replacementID.empty() ? m_chestID : m_replacementID; }
    const ChestTracker& Tracker() const { return m_tracker; }
    std::int32_t TotalAdsWatched() const { return m_totalAdsWatched; }

    // For one of a kind that isn't there. Its timer stays, and in the profile its kind does, too: the player's other
    // phone may have it.
    void ReplaceKind(const ChestDefinition& other);
    void StartTracker() { m_tracker.BeginTracking(); }
    void CompleteTracker() { m_tracker.Complete(); }
    void CorrectTracker() { m_tracker.CorrectStart(); }
    // For an advert, which counts in any case.
    void DecreaseTrackerTime(std::int32_t seconds);
    bool CanDecreaseTime(const TimerSettings& timerSettings) const;

    void Visit(Engine::Archive& archive);

private:
    std::string m_chestID;
    std::string m_replacementID;
    ChestTracker m_tracker;
    std::int32_t m_totalAdsWatched = 0;
};

} // namespace Game
