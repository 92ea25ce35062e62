#include "packages/rollback/replay/ReplayFormat.h"

#include "engine/text/Format.h"
#include "packages/rollback/replay/IReplayStream.h"

#include <stdexcept>

namespace Rollback
{

namespace
{

// Texts are UTF-8 behind a length of 7 bits a byte, the lowest first.
void WriteString(Rollback::ByteWriter& writer, std::string_view text)
{
    std::size_t length = text.size();
    for (; length >= 0x80; length >>= 7)
        writer.Write(std::uint8_t(length | 0x80));
    writer.Write(std::uint8_t(length));
    writer.WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

std::string ReadString(IReplayStreamReader& reader)
{
    constexpr std::size_t MaxLength = 1024; // Player ids.
    std::size_t length = 0;
    int shift = 0;
    std::uint8_t byte;
    do
    {
        byte = reader.Read<std::uint8_t>();
        length |= std::size_t(byte & 0x7F) << shift;
        shift += 7;
    } while (byte >= 0x80 && shift < 28);
    if (byte >= 0x80 || length > MaxLength)
        throw std::length_error("The text is too long");
    std::string text(length, '\0');
    reader.ReadAll({reinterpret_cast<std::uint8_t*>(text.data()), length});
    return text;
}

void ReadBuffer(IReplayStreamReader& reader, RollbackDataBuffer& buffer, std::string_view name)
{
    std::vector<std::uint8_t> bytes(reader.Read<std::uint16_t>());
    if (reader.ReadBytes(bytes) < bytes.size())
        throw std::overflow_error(Engine::Format("Unexpected {0} read size! Data is corrupted!", name));
    buffer.Assign(bytes);
}

} // namespace

void WriteFullFrameState(Rollback::ByteWriter& writer, const RollbackFrame& frame)
{
    frame.m_gameStateData.Serialise(writer);
    for (const RollbackPlayerSlots::Slot& slot : frame.m_playerSlots.Slots())
    {
        WriteString(writer, slot.m_previousPlayer);
        WriteString(writer, slot.m_player);
        writer.Write(slot.m_emptyFrameNumber);
    }
    WritePlayerEvents(writer, frame);
    for (const RollbackInput& input : frame.m_playerInputData)
        input.m_data.Serialise(writer);
}

void ReadFullFrameState(IReplayStreamReader& reader, RollbackFrame& frame)
{
    ReadBuffer(reader, frame.m_gameStateData, "GameStateData");
    for (RollbackPlayerSlots::Slot& slot : frame.m_playerSlots.Slots())
    {
        slot.m_previousPlayer = ReadString(reader);
        slot.m_player = ReadString(reader);
        slot.m_emptyFrameNumber = reader.Read<Frame>();
    }
    ReadPlayerEvents(reader, frame);
    for (RollbackInput& input : frame.m_playerInputData)
        ReadBuffer(reader, input.m_data, "PlayerInputData");
}

void WritePlayerEvents(Rollback::ByteWriter& writer, const RollbackFrame& frame)
{
    writer.Write(std::uint8_t(frame.m_playerEvents.size()));
    for (const PlayerChange& change : frame.m_playerEvents)
    {
        writer.Write(change.m_event);
        WriteString(writer, change.m_player.m_playerId);
        writer.Write(change.m_player.m_level);
        writer.Write(change.m_player.m_xp);
    }
}

void ReadPlayerEvents(IReplayStreamReader& reader, RollbackFrame& frame)
{
    frame.ClearEvents();
    frame.m_playerEvents.resize(reader.Read<std::uint8_t>());
    for (PlayerChange& change : frame.m_playerEvents)
    {
        change.m_event = reader.Read<PlayerEvent>();
        change.m_player.m_playerId = ReadString(reader);
        change.m_player.m_level = reader.Read<std::int32_t>();
        change.m_player.m_xp = reader.Read<std::int32_t>();
    }
}

void WriteInputEvents(Rollback::ByteWriter& writer, std::uint32_t slotMask, const RollbackFrame& frame)
{
    if (frame.m_playerInputData.size() <= 8)
        writer.Write(std::uint8_t(slotMask));
    else
        writer.Write(std::uint16_t(slotMask));
    for (std::size_t slot = 0; slot < frame.m_playerInputData.size(); ++slot)
        if (slotMask >> slot & 1)
            frame.m_playerInputData[slot].m_data.Serialise(writer);
}

void ReadInputEvents(IReplayStreamReader& reader, RollbackFrame& frame)
{
    const std::uint32_t slotMask =
        frame.m_playerInputData.size() <= 8 ? reader.Read<std::uint8_t>() : reader.Read<std::uint16_t>();
    for (std::size_t slot = 0; slot < frame.m_playerInputData.size(); ++slot)
        if (slotMask >> slot & 1)
            ReadBuffer(reader, frame.m_playerInputData[slot].m_data, "PlayerInputData");
}

} // namespace Rollback
