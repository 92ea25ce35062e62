#pragma once

#include "packages/rollback/Frame.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Rollback
{

struct RollbackFrame;

// A checksum of a game state, the same on every machine.
std::uint64_t HashOf(std::span<const std::uint8_t> state);

// Detects a desync. Every few seconds each peer sends the others the hash of the same confirmed frame's state. The most
// frequent hash is right, and in a tie the one that the host has.
class StateComparison
{
public:
    struct Hash
    {
        Frame m_frame;
        std::uint64_t m_hash = 0;
    };

    // Call for each confirmed frame, in order. Returns the hash to send now, if any, and compares the one before with
    // the others'. Hashes are sent `unsureFrames` late: the others may have dropped this peer as stalled, and played so
    // many frames without its inputs.
    std::optional<Hash> TakeFinalFrame(const RollbackFrame& frame, int unsureFrames, bool isHost);

    void Hear(const std::string& playerId, bool isFromHost, const Hash& hash);

    bool DiffersFromMost() const { return m_differs; }

private:
    struct Heard
    {
        std::string m_playerId;
        bool m_isFromHost;
        std::uint64_t m_hash;
    };

    bool Differs(const Hash& own, bool isHost) const;

    std::optional<Hash> m_next; // Not sent yet.
    std::optional<Hash> m_told;
    std::map<Frame, std::vector<Heard>> m_heard; // Other peers' hashes, from m_told's frame on.
    bool m_differs = false;
};

} // namespace Rollback
