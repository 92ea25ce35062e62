#pragma once

#include "engine/time/Allowance.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace Rollback
{

// The first byte of every message.
enum class MessageType : std::uint8_t
{
    Handshake,         // What the host's handshake handler prepared for a joiner.
    HandshakeRespond,  // The joiner's response.
    SyncFullGameState, // The session's timeline, for an accepted joiner.
    PlayerEvent,       // Joins and leaves, with their frame.
    InputUpdate,       // A frame number and the input for it.
    FramePacingSync,   // A sub-step number and the server time at which it began.
    HostEvent,         // A frame number and the game's event for it.
    StateHash,         // A frame number and the hash of its state, now and then.
    LastFrame,         // Up to which a joiner has played this match before.
    Packet             // A text that the game sends beside the session's messages.
};

// Filters received messages before they are processed: sender, recipients, size and rate have to fit a table of rules
// for each type of message. An honest peer always keeps to these, so a player who doesn't is cheating.
class MessageGate
{
public:
    struct Sender
    {
        const std::string& m_playerId;
        bool m_isHost; // At the message's place in the order, and knew it.
    };

    bool
    Admits(const Sender& sender, bool isBroadcast, MessageType type, std::size_t size, std::chrono::nanoseconds now);

    // Players who have sent what no honest peer can, until this peer leaves the room.
    void Blame(const std::string& playerId, std::string_view lie);
    const std::set<std::string>& Liars() const { return m_liars; }

    void Forget(const std::string& playerId) { m_allowances.erase(playerId); }

private:
    std::map<std::string, std::map<MessageType, Engine::Allowance>, std::less<>> m_allowances;
    std::set<std::string> m_liars;
};

} // namespace Rollback
