#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/followers/MatchServices.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class RealtimeManager;
class ToyRoomController;

// Brings the level that is played onto the screen, with an advert between levels now and then, and tells the other
// players when it is there.
class LevelLoaderHandler : public IRollbackTickHandler
{
public:
    enum class States : int
    {
        Idle = 0,
        Loading = 1,
        ShowingInterstitial = 2
    };

    // All have to outlive it.
    LevelLoaderHandler(
        RIROSimulation& simulation, RealtimeManager& realtime, ToyRoomController& room, MatchServices services)
        : m_simulation(simulation),
          m_realtime(realtime),
          m_room(room),
          m_services(services)
    {
    }

    States CurrentState() const { return m_currentState; }
    // What the match has on the screen. Without names for nothing.
    LevelOverrideData LoadedLevel() const { return m_match->m_season ? m_loaded : LevelOverrideData(); }

    // After what is still being loaded, unless it is cancelled by then. A failure is reported and leaves the match.
    Engine::Task<>
    LoadLevel(LevelOverrideData level, bool readyPlayer, bool playIVI, Engine::CancellationToken token = {});

    // When the player is alone here by the next level.
    void JoinPublicRoomNextGame() { m_match->m_joinsPublicRoomNextRound = true; }

    void OnGameClosed() override;
    void OnLevelChanged(bool courseChanged) override;
    void Tick() override;
    bool FollowsReplays() const override { return true; }

private:
    struct MatchVisit
    {
        std::optional<SeasonConfig::Season> m_season; // When its first level was wanted. It stays.
        bool m_joinsPublicRoomNextRound = false;
        int m_roundsPlayed = 0; // By the local player.
    };

    Engine::Task<> OnLevelChangedAsync();
    Engine::Task<> BecomeIdle();
    Engine::Task<> LoadScenes(LevelOverrideData level, SeasonConfig::Season season);
    Engine::Task<> ReplaceScene(std::string* loaded, std::string scene);
    Engine::Task<> UnloadScenes();
    Engine::Task<> PlayInterstitial();
    void Fail(std::string message);

    RIROSimulation& m_simulation;
    RealtimeManager& m_realtime;
    ToyRoomController& m_room;
    MatchServices m_services;
    LevelOverrideData m_loaded;
    States m_currentState = States::Idle;
    std::shared_ptr<MatchVisit> m_match = std::make_shared<MatchVisit>(); // Loads may outlast theirs.
    GamePhase m_cachedPhase = GamePhase::Undefined;
};

} // namespace Game
