#pragma once

#include "packages/rollback/Frame.h"

namespace Rollback
{

// All peers of a room have to use equal values.
struct RollbackConfig
{
    // The prediction window: how many frames a peer can get ahead of any player's inputs. At least 2.
    int m_maxPredictionFrames = 8;
    std::uint8_t m_maxPlayerSlots = 8; // At most 31.
    std::uint16_t m_maxGameStateBufferCapacity = 1024;
    std::uint16_t m_maxInputStateBufferCapacity = 64;
    Substeps m_substeps = 1;

    bool operator==(const RollbackConfig&) const = default;
};

} // namespace Rollback
