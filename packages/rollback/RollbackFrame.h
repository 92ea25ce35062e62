#pragma once

#include "packages/rollback/PlayerData.h"
#include "packages/rollback/RollbackConfig.h"
#include "packages/rollback/RollbackDataBuffer.h"
#include "packages/rollback/RollbackPlayerSlots.h"

#include <vector>

namespace Rollback
{

// One frame of the simulation, with everything that it takes to simulate it again.
struct RollbackFrame
{
    // How a slot stands within this frame. The Just... states last for the one frame of the event.
    enum class PlayerSlotState
    {
        Empty,
        JustJoined,
        JustRejoined,
        Occupied,
        JustLeft,
        Retained
    };

    explicit RollbackFrame(const RollbackConfig& config);

    Frame m_frameNumber;
    RollbackDataBuffer m_gameStateData; // The state at the start of the frame.
    RollbackPlayerSlots m_playerSlots;  // With the frame's own events applied.
    std::vector<RollbackInput> m_playerInputData;
    std::vector<PlayerChange> m_playerEvents; // At most one for each player.
    RollbackDataBuffer m_hostEvent;
    std::size_t m_processedPlayerEvents = 0; // How many of the events have taken effect.

    PlayerSlotState GetPlayerSlotState(int slot) const;
    std::uint32_t GetConfirmedPlayerInputFlag() const; // A bit for each slot whose input is final.
    void ClearEvents();

    void SerialiseFullFrameData(Rollback::ByteWriter& writer) const;
    void DeserialiseFullFrameData(Rollback::ByteReader& reader);

    // The events and inputs alone: a frame's state and slots follow from the frame before it.
    void SerialiseChanges(Rollback::ByteWriter& writer) const;
    void DeserialiseChanges(Rollback::ByteReader& reader);
};

} // namespace Rollback
