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

// The same on every machine. Peers that simulate the same have equal ones.
std::uint64_t HashOf(std::span<const std::uint8_t> state);

// Finds out whether this peer still plays the same game as the others. Every few seconds each tells the hash of a state
// that no late input can change any more. Of two parties of one size, the host's is right.
class StateComparison
{
public:
    struct Hash
    {
        Frame m_frame;
        std::uint64_t m_hash = 0;
    };

    // All final frames, in their order. Answers what to tell the others, if anything, and looks what they have told
    // about the time before. The others may leave a peer behind before they have its inputs for so many frames.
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

    std::optional<Hash> m_next; // To be told.
    std::optional<Hash> m_told;
    std::map<Frame, std::vector<Heard>> m_heard; // Since then.
    bool m_differs = false;
};

} // namespace Rollback
