#pragma once

#include "packages/rollback/Frame.h"

#include <string>
#include <string_view>
#include <vector>

namespace Rollback
{

struct EarlyInput
{
    std::string m_playerId;
    Frame m_joinFrameNumber;
    Frame m_frameNumber;
    std::vector<std::uint8_t> m_bytes;
};

// Inputs that arrive before their player has a slot here: the player's join is queued for a later frame, or this peer
// itself has not joined the session yet. Each input belongs to one join, so that a player who returns never gets the
// inputs of an earlier stay.
class EarlyInputs
{
public:
    // For inputs that arrive before this peer has joined.
    static constexpr Frame NoJoin{-1};

    // Ignores an input that is not newer than the last one of that player and join.
    void Keep(EarlyInput input);
    std::vector<EarlyInput> Take(Frame joinFrameNumber); // Oldest first.
    void Forget(std::string_view playerId);

private:
    std::vector<EarlyInput> m_inputs;
};

} // namespace Rollback
