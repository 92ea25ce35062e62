#pragma once

#include "packages/rollback/PlayerData.h"

#include <deque>
#include <vector>

namespace Rollback
{

class ARollbackNetwork;
class IRollbackSimulator;
struct RollbackFrame;
struct RollbackTimeline;

// What the host of a room decides: in which frame each player joins or leaves, and the game's host events. It decides
// for a frame when it creates it, before its own input for that frame goes out. No peer can have finished the frame
// without that input, so each still has it, or makes it later.
class RollbackHost
{
public:
    RollbackHost(RollbackTimeline& timeline, ARollbackNetwork& network, IRollbackSimulator& simulator);

    // A player who is in the session already only gets its state again.
    void AddPlayer(PlayerData player);

    // Every peer follows who left the room and has not joined the session again. If the host goes before it decides on
    // that, the next one has to.
    void OnPlayerLeft(const std::string& playerId);
    void OnPlayerEvent(const PlayerChange& change);
    void OnRoomLeft();

    // What this peer decided about players has taken its place among the messages of the room.
    void OnDecisionHeard();

    // A player's inputs count from the message on that lets them join, until they leave the room. An honest one sends
    // none in between.
    bool HasSay(const std::string& playerId) const;

    // Whether a player has a slot, or will have once all that is known has taken effect.
    bool IsAdmitted(std::string_view playerId) const;

    // The host who did so, until they leave the room. Empty for none.
    void OnImpossibleDecision(const std::string& playerId) { m_falseHost = playerId; }
    const std::string& WhoDecidedTheImpossible() const { return m_falseHost; }

    // Joiners carry on from the state as it is now, and their join follows in a later frame.
    void SendStateToJoiners();

    void DecideNewFrame(RollbackFrame& frame);

    // When the players who left are what the session waits for, no new frame would ever come.
    void DecideStalledLeaves();

    // This peer took the role over: brings the slots in line with who is in the room.
    void RecoverMissingPlayerEvents();

    // After losing the role: whether what was decided last reached the others before they followed the new host. They
    // ignored it otherwise.
    bool DecisionsCounted() const;

    // Forgets what is not decided yet.
    void Reset();

private:
    void RemovePlayer(const std::string& playerId);
    void Broadcast(Frame frameNumber, const std::vector<PlayerChange>& changes);

    RollbackTimeline& m_timeline;
    ARollbackNetwork& m_network;
    IRollbackSimulator& m_simulator;
    std::vector<PlayerChange> m_pendingPlayerEvents;
    std::vector<std::string> m_joiners; // Who still needs the state.
    std::vector<std::string> m_leavers;
    std::deque<std::vector<PlayerChange>> m_unheard; // Decisions that are still on their way.
    Frame m_lastDecidedFrame;
    std::string m_falseHost;
};

} // namespace Rollback
