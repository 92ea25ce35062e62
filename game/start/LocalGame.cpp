#include "game/start/LocalGame.h"

#include "game/customization/VisualDataManager.h"
#include "game/followers/BoostHandler.h"
#include "game/followers/BotEmoteController.h"
#include "game/followers/GameManager.h"
#include "game/followers/InGameRewardsHandler.h"
#include "game/followers/LeaderboardHandler.h"
#include "game/followers/LeaderboardManager.h"
#include "game/followers/LevelAnalyticsHandler.h"
#include "game/followers/LevelLoaderHandler.h"
#include "game/followers/RealtimeRoomHandler.h"
#include "game/followers/RoomEventHandler.h"
#include "game/match/GameModeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"

namespace Game
{

namespace
{

class GameManagerHandler : public IRollbackTickHandler
{
public:
    GameManagerHandler(RIROSimulation& simulation, GameManager& game, BoostManager& boosts)
        : m_simulation(simulation),
          m_game(game),
          m_boosts(boosts)
    {
    }

    void OnGameClosed() override { m_game.OnGameClosed(); }
    void Tick() override { m_game.SimulationUpdated(m_simulation, *m_simulation.FramePacer(), m_boosts); }
    bool FollowsReplays() const override { return true; }

private:
    RIROSimulation& m_simulation;
    GameManager& m_game;
    BoostManager& m_boosts;
};

} // namespace

// Each may rely on what those before it have done in a frame.
void LocalGame::Follow(RIROSimulation& simulation, RealtimeManager& realtime, Economy& economy)
{
    GameManager& game = *GameManager::Instance();
    const GameModeManager& rules = *GameModeManager::Instance();
    LeaderboardManager& leaderboard = *LeaderboardManager::Instance();
    BoostManager& boosts = *BoostManager::Instance();
    auto levelLoader =
        std::make_unique<LevelLoaderHandler>(simulation, realtime, ToyRoomController::Instance(), m_services);
    m_levelLoader = levelLoader.get();
    simulation.AddHandler(std::move(levelLoader));
    simulation.AddHandler(std::make_unique<BoostHandler>(simulation, boosts, m_services));
    simulation.AddHandler(std::make_unique<BotEmoteController>(simulation, realtime, *VisualDataManager::Instance()));
    simulation.AddHandler(std::make_unique<RoomEventHandler>(simulation, realtime));
    simulation.AddHandler(std::make_unique<RealtimeRoomHandler>(simulation, realtime));
    simulation.AddHandler(std::make_unique<LeaderboardHandler>(simulation, game, rules, leaderboard, m_services));
    const LevelAnalyticsHandler::Sources sources{
        simulation,
        realtime,
        ToyRoomController::Instance(),
        *LatencyTracker::Instance(),
        leaderboard,
        *RIROPlayerManager::Instance(),
        *VisualDataManager::Instance()};
    simulation.AddHandler(std::make_unique<LevelAnalyticsHandler>(sources, m_services.m_reports));
    simulation.AddHandler(std::make_unique<GameManagerHandler>(simulation, game, boosts));
    simulation.AddHandler(std::make_unique<InGameRewardsHandler>(simulation, game, rules, leaderboard, economy));
}

Rollback::PlayerData LocalGame::GetPlayerData() const
{
    return {
        .m_playerId = {},
        .m_boosts = BoostManager::Instance()->GetBoostCountArray(),
        .m_level = RIROSave::GetPlayerLevel(),
        .m_xp = RIROSave::GetPlayerStars(),
        .m_name = m_player.Name()};
}

// Whoever had no part in it leaves it there, too, for those who are still to come back.
bool LocalGame::IsOwedFor(const GameState& match) const
{
    return !InGameRewardsHandler::HasRewarded(match);
}

ILocalGame::MatchOptions LocalGame::GetMatchOptions() const
{
    const CourseManager& course = *CourseManager::Instance();
    return {course.m_localCourseOverrides, course.m_clearOverridesOnComplete, NUFManager::GetCurrentPart()};
}

Engine::Task<LevelOverrideData> LocalGame::LoadLevel(const LevelOverrideData& level, Engine::CancellationToken token)
{
    const LevelOverrideData wanted = level;
    if (m_levelLoader->LoadedLevel() != wanted)
        co_await m_levelLoader->LoadLevel(wanted, false, false, token);
    co_return m_levelLoader->LoadedLevel();
}

} // namespace Game
