/*
 * Holds one frame's data in buffers allocated up front, derives from it what happened in each
 * slot, and turns it into bytes. The full form is the frame number, state and slots, followed by
 * the same changes that can also be sent alone.
 */
#include "packages/rollback/RollbackFrame.h"

namespace Rollback
{

RollbackFrame::RollbackFrame(const RollbackConfig& config)
    : m_gameStateData(config.m_maxGameStateBufferCapacity),
      m_playerSlots(config.m_maxPlayerSlots),
      m_hostEvent(config.m_maxInputStateBufferCapacity)
{
    // Added one by one, since a buffer can be moved but not copied.
    for (int i = 0; i < config.m_maxPlayerSlots; ++i)
        m_playerInputData.push_back({RollbackDataBuffer(config.m_maxInputStateBufferCapacity)});
}

RollbackFrame::PlayerSlotState RollbackFrame::GetPlayerSlotState(int slot) const
{
    using State = RollbackPlayerSlots::State;
    const auto [state, player] = m_playerSlots.GetPlayerSlotState(slot);
    // The slot table alone can't tell a join in this frame from an earlier one, so the player's
    // event decides. Someone who rejoins in frame 100 is JustRejoined there; in frame 101, without
    // an event, a slot still marked Rejoined counts as Occupied.
    for (const PlayerChange& change : m_playerEvents)
    {
        if (change.m_player.m_playerId != player)
            continue;
        if (change.m_event == PlayerEvent::Remove)
            return PlayerSlotState::JustLeft;
        return state == State::Rejoined ? PlayerSlotState::JustRejoined : PlayerSlotState::JustJoined;
    }
    switch (state)
    {
    case State::Empty:
        return PlayerSlotState::Empty;
    case State::Retained:
        return PlayerSlotState::Retained;
    default:
        return PlayerSlotState::Occupied;
    }
}

std::uint32_t RollbackFrame::GetConfirmedPlayerInputFlag() const
{
    std::uint32_t flag = 0;
    // With three slots of which slot 1 is predicted, this gives binary 101, or 5. An empty input
    // that isn't predicted counts as confirmed.
    for (std::size_t i = 0; i < m_playerInputData.size(); ++i)
        flag |= std::uint32_t(!m_playerInputData[i].m_predicted) << i;
    return flag;
}

void RollbackFrame::ClearEvents()
{
    m_playerEvents.clear();
    m_hostEvent.Clear();
    m_processedPlayerEvents = 0;
}

void RollbackFrame::SerialiseFullFrameData(Rollback::ByteWriter& writer) const
{
    writer.Write(m_frameNumber);
    m_gameStateData.Serialise(writer);
    m_playerSlots.Serialise(writer);
    SerialiseChanges(writer);
}

void RollbackFrame::DeserialiseFullFrameData(Rollback::ByteReader& reader)
{
    m_frameNumber = reader.Read<Frame>();
    m_gameStateData.Deserialise(reader);
    m_playerSlots.Deserialise(reader);
    DeserialiseChanges(reader);
}

void RollbackFrame::SerialiseChanges(Rollback::ByteWriter& writer) const
{
    writer.Write(std::uint8_t(m_playerEvents.size()));
    for (const PlayerChange& change : m_playerEvents)
        change.Serialise(writer);
    m_hostEvent.Serialise(writer);
    // No count is written, so both peers need the same number of slots.
    for (const RollbackInput& input : m_playerInputData)
    {
        writer.Write(input.m_predicted);
        input.m_data.Serialise(writer);
    }
}

void RollbackFrame::DeserialiseChanges(Rollback::ByteReader& reader)
{
    ClearEvents();
    m_playerEvents.resize(reader.Read<std::uint8_t>());
    for (PlayerChange& change : m_playerEvents)
        change.Deserialise(reader);
    // Counts the events as applied, so that joins which received slots already contain aren't
    // applied twice. Whoever reads changes alone has to update the slots separately.
    m_processedPlayerEvents = m_playerEvents.size();
    m_hostEvent.Deserialise(reader);
    for (RollbackInput& input : m_playerInputData)
    {
        input.m_predicted = reader.Read<bool>();
        input.m_data.Deserialise(reader);
    }
}

} // namespace Rollback
