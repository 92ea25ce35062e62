#pragma once

#include "game/match/GameController.h"
#include "game/match/HostEventInput.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/JoinHandshake.h"
#include "packages/rollback/IRollbackSimulator.h"
#include "packages/rollback/ISimInitHandler.h"
#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"

namespace Game
{

// Plays a match in step with the other peers of a room. The match itself is plain data, which the session saves,
// restores and simulates again at will. Whatever shows or reports it reads it after Update, or listens to the events
// of EventHandler(); whatever takes part in it queues an action.
class RIROSimulation : public Rollback::ISimInitHandler, public Rollback::IRollbackSimulator
{
public:
    // All have to outlive it.
    RIROSimulation(
        const MatchContent& content, const IGameModeRules& rules, IBotInputs& bots, ILocalGame& localGame,
        const Rollback::RollbackConfig& config);

    // Builds the session. Once, before the first room, for as many players as the configuration says.
    void Initialise(Rollback::ARollbackNetwork& network, int maxPlayerSlots) override;

    // They are told things in the order in which they were added.
    void AddHandler(std::unique_ptr<IRollbackTickHandler> handler) { m_handlers.push_back(std::move(handler)); }

    // Once an engine frame: simulates up to the server's time, and tells the handlers.
    void Update();

    // The player doesn't come back to the match, though its screen may still show.
    void OnLeaving();
    // The player leaves the match's screen.
    void OnExitGame();
    // While somebody else takes over this device, the match that still goes on gives them nothing, and takes nothing.
    void SetAbandoned(bool isAbandoned) { m_isAbandoned = isAbandoned; }
    bool IsAbandoned() const { return m_isAbandoned; }

    // Shows a recorded match, in which somebody else moves the simulation, through the eyes of a player. Not during a
    // match of its own.
    void StartWatching(const Rollback::RollbackTime& replay, LocalPlayer viewer);
    void StopWatching();
    bool IsWatching() const { return m_replay; }

    // What the local player does goes out with the next new frame, one action a frame. An action takes the place of
    // one of its type that still waits. It needs its type and, for a shot or a boost, what that gives.
    void QueueAction(PlayerInput action);

    // How many boosts the local player has armed and shot with, by type, since they came to the match's screen.
    // Whatever the match says, they can't have used more.
    const BoostCounts& BoostsUsed() const { return m_boostsUsed; }

    // Ignored unless this device is the host.
    void QueueHostEvent(HostEventInput event);

    Match& GetMatch() { return m_match; }
    JoinHandshake& Handshake() { return m_handshake; }
    const GameState& State() const { return m_match.State(); }
    // Whether no news of the others can undo the phase any more.
    bool IsPhaseCertain() const;
    Rollback::RollbackSession* Session() { return m_session ? &*m_session : nullptr; }
    const Rollback::RollbackFramePacer* FramePacer() const { return m_framePacer ? &*m_framePacer : nullptr; }

    Ball* LocalBall(); // Null while the player has none.
    // Between two sub-frames, balls are shown on their way.
    Engine::Vector3 GetShownPosition(const Ball& ball) const;

    Engine::Event<>& OnSimulationSynchronised() { return m_onSimulationSynchronised; }

    // ---- For the session -------------------------------------------------------------------------------------------

    void InitialiseNewGameState(int gameMode) override;
    void OnSynchronised() override;
    void SaveGameState(Rollback::RollbackDataBuffer& gameState) override;
    void LoadGameState(const Rollback::RollbackDataBuffer& gameState) override;
    void CheckGameState(const Rollback::RollbackDataBuffer& gameState, Frame frame) override;
    bool IsOverForLocalPlayer() const override { return m_match.IsOver() && !m_localGame.IsOwedFor(State()); }
    void SaveLocalInputState(Rollback::RollbackInput& input, int slot) override;
    void PredictInputState(const Rollback::RollbackInput& previous, Rollback::RollbackInput& current) override;
    void LoadInputStates(std::span<const Rollback::RollbackInput> inputs) override;
    void SaveHostEvent(Rollback::RollbackDataBuffer& hostEvent) override;
    void LoadHostEvent(const Rollback::RollbackDataBuffer& hostEvent) override;
    void ApplyHostEvent(Rollback::RollbackHistory& history, Rollback::RollbackFrame& frame) override;
    void AdvanceFrame(const Rollback::RollbackFrame& frame, SubFrame substepFrameNumber) override;

private:
    void HandlePlayerEvents(const Rollback::RollbackFrame& frame);
    void ChangePlayerSlot(Rollback::RollbackHistory& history, Rollback::RollbackFrame& frame);
    void TellHandlers();
    void CountBoosts(const PlayerInput& action);
    bool Hears(const IRollbackTickHandler& handler) const { return !m_replay || handler.FollowsReplays(); }
    template<class... Arguments>
    void Tell(void (IRollbackTickHandler::*news)(Arguments...), Arguments... arguments);

    IBotInputs& m_bots;
    ILocalGame& m_localGame;
    Rollback::RollbackConfig m_config;
    Match m_match;
    GameController m_controller;
    JoinHandshake m_handshake;
    HostEventInput m_hostEvent; // Of the frame being simulated.

    std::optional<Rollback::RollbackSession> m_session;
    std::optional<Rollback::RollbackFramePacer> m_framePacer;
    std::vector<PlayerInput> m_queuedActions;
    std::vector<HostEventInput> m_queuedHostEvents;
    BoostType m_armedBoost = BoostType::None;
    BoostCounts m_boostsUsed;

    // What the handlers know of.
    std::vector<std::unique_ptr<IRollbackTickHandler>> m_handlers;
    int m_cachedTotalLevels = 0;
    std::string m_cachedEnvironment;
    bool m_playersHaveChanged = false;
    bool m_isAbandoned = false;
    const Rollback::RollbackTime* m_replay = nullptr;
    LocalPlayer m_viewer; // Of the replay.
    Engine::Event<> m_onSimulationSynchronised;
};

} // namespace Game
