#pragma once

#include "engine/async/Task.h"
#include "packages/rollback/EarlyInputs.h"
#include "packages/rollback/RollbackHost.h"
#include "packages/rollback/RollbackTimeline.h"
#include "packages/rollback/SimulationEventHandler.h"
#include "packages/rollback/StateComparison.h"

#include <functional>
#include <optional>

namespace Rollback
{

class ARollbackNetwork;
class IFrameRecorder;
class IRollbackSimulator;

enum class AdvanceFrameResult
{
    NoOp,
    Rollbacked, // Rolled back and simulated up to the same sub-step again.
    Advanced    // By one sub-step.
};

// Plays a match together with the other peers of a room, by rollback. Peers send each other their players' inputs, and
// each one simulates every frame itself. Where an input hasn't arrived yet, the session predicts it and goes on. If the
// real one differs, the session rolls back: it loads the state from before that frame, and simulates all frames since
// then again. So in the end all peers have simulated the same frames from the same inputs.
//
//                         oldest         newest
//                           v              v
//      ...   5   6   7  |   8   9  10  11  12  |  13  14  ...
//          confirmed    |      predicted       |  queued
//
// - Confirmed: the inputs of all players are known, so nothing can change the frame any more. It goes to the recorders
//   and is dropped, but for the newest frame, which always stays.
// - Predicted: an input may still be missing, so the frame is kept for a rollback. There are at most
//   `m_maxPredictionFrames` of these; then the session stalls until inputs arrive.
// - Queued: other peers are ahead. What they have sent for these frames waits until they are simulated here.
//
// The simulator and the network have to outlive the session.
class RollbackSession
{
public:
    RollbackSession(IRollbackSimulator& simulator, ARollbackNetwork& network, const RollbackConfig& config);
    RollbackSession(const RollbackSession&) = delete;
    RollbackSession& operator=(const RollbackSession&) = delete;

    const RollbackConfig& Config() const { return m_config; }
    bool IsSynced() const { return m_state.m_isSynced; }
    bool IsInRollback() const { return m_state.m_isInRollback; }
    Frame CurrentFrameNumber() const { return NewestFrame() ? NewestFrame()->m_frameNumber : Frame::None; }
    SubFrame CurrentSubstepFrameNumber() const { return History().m_currentSubstepFrame; }
    const RollbackHistory& History() const { return m_timeline.m_frameHistory; }
    const RollbackFrame* OldestFrame() const { return History().GetFirstFrame(); }
    const RollbackFrame* NewestFrame() const { return History().GetLastFrame(); }
    ARollbackNetwork& Network() { return m_network; }
    SimulationEventHandler& EventHandler() { return m_eventHandler; }

    // Takes in what has arrived, and then advances by a sub-step if asked and able to.
    AdvanceFrameResult Tick(bool advanceFrame);

    // The next tick rolls back to the oldest frame.
    void ForceRollback() { m_state.m_forceRollback = true; }

    // Forgets everything.
    void ClearSession();

    // All that another peer, or a later session, needs to continue from the current sub-step.
    void WriteSessionSyncData(Rollback::ByteWriter& writer) const;

    // A recorder stays until it is stopped, and records each session that starts meanwhile.
    void StartRecordingSession(IFrameRecorder& recorder);
    void StopRecordingSession(IFrameRecorder& recorder);

    // The rest is for the network.

    RollbackHost& Host() { return m_host; }

    // The host starts a session: from its own frames after a disconnect, from the state cached in the room, or anew.
    Engine::Task<> StartSession();

    // This host has taken up a match that others have played on until that frame, without this peer.
    bool HasMissed(Frame lastFrame) const;
    void JoinSession(const std::string& hostId, Rollback::ByteReader& reader);
    void EndSession();   // Keeps the frames, for a later start.
    void LeaveSession(); // To join it again, or another one in this room.

    // The host is about to hear that this peer is ready. The state that follows has all inputs that were heard before.
    void ExpectState() { m_state.m_expectsState = true; }
    bool ExpectsState() const { return m_state.m_expectsState; }
    void OnMasterClientSwitched();

    void AddPlayerInput(const std::string& fromPlayerId, Rollback::ByteReader& reader);
    void AddPlayerEvent(const std::string& fromPlayerId, Rollback::ByteReader& reader);
    void AddHostEvent(const std::string& fromPlayerId, Rollback::ByteReader& reader);
    void AddStateHash(const std::string& fromPlayerId, bool isFromHost, Rollback::ByteReader& reader);

    // This peer has desynced, and has to join again.
    bool DiffersFromMost() const { return m_state.m_comparison.DiffersFromMost(); }

private:
    // What ends when this peer leaves the session.
    struct SessionState
    {
        EarlyInputs m_earlyInputs;
        StateComparison m_comparison;
        bool m_isSynced = false;
        bool m_isTakenUp = false; // By this peer, from before.
        bool m_expectsState = false;
        bool m_isInRollback = false;
        bool m_forceRollback = false;
    };

    RollbackHistory& History() { return m_timeline.m_frameHistory; }

    std::optional<SubFrame> HandleRollback();
    int TakeEvents();
    int TakeInputs();
    void Resimulate(int firstIndex, bool rebuildSlots);
    void ConfirmLocalInput();
    void ConfirmSkippedInputs();
    void PruneConfirmedFrames();

    bool TryAdvance();
    bool TryStartFrame(SubFrame substep);
    void FillInputs(RollbackFrame& frame, const RollbackFrame& previous);
    void PredictInput(RollbackFrame& frame, const RollbackFrame& previous, int slot);
    void BlameForInputsAhead() const;
    bool IsPossibleDecision(const std::string& fromPlayerId, Frame frameNumber);
    void SendInput(const RollbackFrame& frame, int slot);

    void ApplyPlayerEvents(int index);
    void SimulateFrame(RollbackFrame& frame);
    void SimulateSubstep(const RollbackFrame& frame, SubFrame substep);

    RollbackTimeline ReadTimeline(Rollback::ByteReader& reader) const;
    bool WouldTake(std::span<const std::uint8_t> session) const;
    void ReadSession(Rollback::ByteReader& reader);
    bool TryReadCachedSession();
    void RetainPlayers();
    void AddPlayerInput(const std::string& fromPlayerId, Frame frameNumber, std::span<const std::uint8_t> bytes);
    void BecomeSynced();
    // The match goes on without a recorder that fails.
    void TellRecorders(const std::function<void(IFrameRecorder& recorder)>& tell);
    void FinishRecording(IFrameRecorder& recorder);

    IRollbackSimulator& m_simulator;
    ARollbackNetwork& m_network;
    RollbackConfig m_config;
    RollbackTimeline m_timeline;
    RollbackHost m_host;
    SessionState m_state;
    SimulationEventHandler m_eventHandler;
    std::vector<IFrameRecorder*> m_replayRecorders;
};

} // namespace Rollback
