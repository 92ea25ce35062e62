#include "game/start/LocalGame.h"

#include "game/followers/BoostHandler.h"
#include "game/followers/BotEmoteController.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardHandler.h"
#include "game/followers/LevelLoaderHandler.h"
#include "game/followers/RealtimeRoomHandler.h"
#include "game/followers/RoomEventHandler.h"
#include "game/online/OnlineServices.h"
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
    explicit GameManagerHandler(RIROSimulation& simulation) : m_simulation(simulation) {}

    void OnGameClosed() override { GameManager::Instance()->OnGameClosed(); }
    void OnLevelChanged(bool) override {}
    void Tick() override { GameManager::Instance()->SimulationUpdated(m_simulation, *m_simulation.FramePacer()); }

private:
    RIROSimulation& m_simulation;
};

} // namespace

// Each may rely on what those before it have done in a frame.
void LocalGame::Follow(RIROSimulation& simulation)
{
    auto levelLoader = std::make_unique<LevelLoaderHandler>(simulation, m_services);
    m_levelLoader = levelLoader.get();
    simulation.AddHandler(std::move(levelLoader));
    simulation.AddHandler(std::make_unique<BoostHandler>(simulation, m_services));
    simulation.AddHandler(std::make_unique<BotEmoteController>(simulation));
    simulation.AddHandler(std::make_unique<RoomEventHandler>(simulation));
    simulation.AddHandler(std::make_unique<RealtimeRoomHandler>(simulation));
    simulation.AddHandler(std::make_unique<LeaderboardHandler>(simulation, m_services));
    simulation.AddHandler(std::make_unique<GameManagerHandler>(simulation));

    OnlineServices::Current().m_isShowingInterstitial = [this]
    { return m_levelLoader->CurrentState() == LevelLoaderHandler::States::ShowingInterstitial; };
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

ILocalGame::MatchOptions LocalGame::GetMatchOptions() const
{
    const CourseManager& course = *CourseManager::Instance();
    return {course.m_localCourseOverrides, course.m_clearOverridesOnComplete, NUFManager::GetCurrentPart()};
}

Engine::Task<LevelOverrideData> LocalGame::LoadLevel(const LevelOverrideData& level)
{
    const LevelOverrideData wanted = level;
    if (m_levelLoader->LoadedLevel() != wanted)
        co_await m_levelLoader->LoadLevel(wanted, false, false);
    co_return m_levelLoader->LoadedLevel();
}

} // namespace Game
