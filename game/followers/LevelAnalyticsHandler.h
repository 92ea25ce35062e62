#pragma once

#include "game/followers/MatchServices.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"
#include "game/online/LatencyTracker.h"
#include "game/online/RIROPacket.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/ToyRoomController.h"

namespace Game
{

class LeaderboardManager;
class VisualDataManager;

// Reports each level that the local player takes part in, as it begins, and when they have finished or time is up.
class LevelAnalyticsHandler : public IRollbackTickHandler
{
public:
    struct Sources
    {
        RIROSimulation& m_simulation;
        RealtimeManager& m_realtime;
        ToyRoomController& m_room;
        LatencyTracker& m_latency;
        const LeaderboardManager& m_leaderboard;
        const RIROPlayerManager& m_players;
        const VisualDataManager& m_visuals;
    };
    // All have to outlive the match.
    LevelAnalyticsHandler(const Sources& sources, IMatchReports& reports);

    void OnGameClosed() override;
    void Tick() override;

private:
    struct Level
    {
        double m_start; // In seconds of the application's run, like the next.
        std::optional<double> m_sunk;
        BoostCounts m_boosts; // Of the player, as it began.
    };

    void FollowBall();
    void Begin();
    void End();
    void OnPacket(const RIROPacket& packet) const;

    void Fill(RIROLevelEventData& data) const;
    void FillCosmetics(RIROLevelEndData& data) const;
    std::string GetInstanceUID() const;
    std::string GetBoostUsedCount() const;
    bool WonByPlayer() const;
    std::string_view DescribeMoment() const;
    const PlayerState* LocalPlayer() const;

    Sources m_sources;
    IMatchReports& m_reports;
    GamePhase m_phaseCache = GamePhase::Undefined;
    std::optional<Level> m_level; // From its start to its end.
};

} // namespace Game
