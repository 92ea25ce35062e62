#include "game/economy/ChestInstance.h"

#include "engine/objects/Values.h"
#include "game/data/ChestTables.h"
#include "game/data/PlaySettings.h"
#include "game/utils/LogID.h"
#include "game/utils/ServerTime.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Engine::DateTime;
using std::chrono::milliseconds;

// ---- The timer ------------------------------------------------------------------------------------------------------

void ChestTracker::BeginTracking()
{
    if (IsRunning())
        return Core::Log::Warning(LogID::REWARDS, "Warning: Chest Tracker is already trying to Open");
    m_startTime = Utils::GetServerTime();
    m_endTime = m_startTime.AddTicks(GetTotalTime().count() * DateTime::TicksPerMillisecond);
    m_hasStarted = true;
}

void ChestTracker::ReduceTime(std::int32_t seconds)
{
    if (IsRunning())
        m_endTime = m_endTime.AddTicks(-seconds * DateTime::TicksPerSecond);
}

void ChestTracker::Complete()
{
    if (!m_hasStarted)
        BeginTracking();
    m_endTime = std::min(m_endTime, Utils::GetServerTime());
}

void ChestTracker::CorrectStart()
{
    const std::int64_t ahead = m_startTime.Ticks() - Utils::GetServerTime().Ticks();
    if (ahead <= 0)
        return;
    m_startTime = m_startTime.AddTicks(-ahead);
    m_endTime = m_endTime.AddTicks(-ahead);
}

milliseconds ChestTracker::TimeRemaining() const
{
    return Utils::TimeUntil(m_endTime);
}

milliseconds ChestTracker::GetTotalTime() const
{
    return milliseconds(std::llround(double(m_timeToOpen) * 1000));
}

void ChestTracker::Visit(Engine::Archive& archive)
{
    archive.Field("T", m_timeToOpen);
    archive.Field("O", m_hasStarted);
    archive.Field("S", m_startTime);
    archive.Field("E", m_endTime);
}

// ---- The chest ------------------------------------------------------------------------------------------------------

ChestInstance::ChestInstance(const ChestDefinition& chestDefinition, float overrideTime)
    : m_chestID(chestDefinition.m_chestID),
      m_tracker(overrideTime < 0 ? chestDefinition.m_timeToOpen : overrideTime)
{
}

void ChestInstance::ReplaceKind(const ChestDefinition& other)
{
    m_replacementID = other.m_chestID;
}

void ChestInstance::DecreaseTrackerTime(std::int32_t seconds)
{
    m_tracker.ReduceTime(seconds);
    ++m_totalAdsWatched;
}

bool ChestInstance::CanDecreaseTime(const TimerSettings& timerSettings) const
{
    const std::int32_t limit = timerSettings.m_maxAdWatchPerPVPChest;
    return limit == -1 || m_totalAdsWatched < limit;
}

void ChestInstance::Visit(Engine::Archive& archive)
{
    archive.Require("T", m_tracker);
    archive.Field("ID", m_chestID);
    archive.Field("AD", m_totalAdsWatched);
}

} // namespace Game
