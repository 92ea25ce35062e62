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
    // A Just... state lasts for one frame: that of the join or leave.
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
    RollbackPlayerSlots m_playerSlots;  // After this frame's joins and leaves.
    std::vector<RollbackInput> m_playerInputData;
    std::vector<PlayerChange> m_playerEvents; // Joins and leaves, at most one for each player.
    RollbackDataBuffer m_hostEvent;
    std::size_t m_processedPlayerEvents = 0; // How many m_playerEvents are applied to the slots.

    PlayerSlotState GetPlayerSlotState(int slot) const;
    std::uint32_t GetConfirmedPlayerInputFlag() const; // A bit for each slot whose input is no prediction.
    void ClearEvents();

    void SerialiseFullFrameData(Rollback::ByteWriter& writer) const;
    void DeserialiseFullFrameData(Rollback::ByteReader& reader);

    // Only the events and inputs. The state and slots follow from the frame before.
    void SerialiseChanges(Rollback::ByteWriter& writer) const;
    void DeserialiseChanges(Rollback::ByteReader& reader);
};

} // namespace Rollback
