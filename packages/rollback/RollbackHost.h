#pragma once

#include "packages/rollback/PlayerData.h"

#include <deque>
#include <functional>
#include <vector>

namespace Rollback
{

class ARollbackNetwork;
class IRollbackSimulator;
struct RollbackFrame;
struct RollbackTimeline;

// The host's part of a session: it decides in which frame each player joins or leaves, and on the game's host events.
// It decides for a frame when it creates that frame, before it sends its own input for it. Without that input no peer
// can confirm the frame, so the decision reaches all peers while they can still roll back to it.
class RollbackHost
{
public:
    RollbackHost(RollbackTimeline& timeline, ARollbackNetwork& network, IRollbackSimulator& simulator);

    // Queues a player's join. One who has joined already is only sent the session's state again.
    void AddPlayer(PlayerData player);

    // Every peer keeps a list of the players who left the room and have not joined the session again: if the host
    // leaves before it has decided on them, the next host has to.
    void OnPlayerLeft(const std::string& playerId);
    void OnPlayerEvent(const PlayerChange& change);
    void OnRoomLeft();

    // The oldest decision that this peer has sent came back: all messages from now on are later in the room's order.
    void OnDecisionHeard();

    // Whether a player's inputs count now: from the message with their join until they leave the room. Honest players
    // send none at other times.
    bool HasSay(const std::string& playerId) const;

    // Whether a player has a slot, or will have one after all queued joins and leaves.
    bool IsAdmitted(std::string_view playerId) const;

    // Joiners carry on from the state as it is now, and their join follows in a later frame.
    void SendStateToJoiners(const std::function<void(Rollback::ByteWriter&)>& writeState);

    void DecideNewFrame(RollbackFrame& frame);

    // While the session stalls for players who have left, no new frame begins: removes them in the newest one.
    void DecideStalledLeaves();

    // After this peer has become the host: removes players who have left the room, and asks all others in it to join.
    void RecoverMissingPlayerEvents();

    // After a match was restored: everybody else who was in it has left, and may come back to the slot held for them.
    // Otherwise those who never do would stand in it for ever.
    void RemoveFormerPlayers();

    // After another peer has become the host: whether this one's last decision reached the others before that. If not,
    // they have ignored it.
    bool DecisionsCounted() const;

    // Drops the joins and leaves that are not decided yet.
    void Reset() { m_term = {}; }

private:
    // What belongs to the time with one host.
    struct Term
    {
        std::vector<PlayerChange> m_pendingPlayerEvents;
        std::vector<std::string> m_joiners;              // Players who still need the state.
        std::deque<std::vector<PlayerChange>> m_unheard; // Own decisions that have not come back yet.
        Frame m_lastDecidedFrame;
    };

    void RemovePlayer(const std::string& playerId);
    void Broadcast(Frame frameNumber, const std::vector<PlayerChange>& changes);

    RollbackTimeline& m_timeline;
    ARollbackNetwork& m_network;
    IRollbackSimulator& m_simulator;
    std::vector<std::string> m_leavers; // Players who have left the room.
    Term m_term;
};

} // namespace Rollback
