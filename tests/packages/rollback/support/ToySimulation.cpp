#include "tests/packages/rollback/support/ToySimulation.h"

namespace Rollback
{

void ToySimulation::LoadGameState(const RollbackDataBuffer& gameState)
{
    Rollback::ByteReader reader = gameState.Reader();
    m_hash = reader.Read<std::uint64_t>();
    for (std::int32_t& position : m_positions)
        position = reader.Read<std::int32_t>();
}

void ToySimulation::SaveGameState(RollbackDataBuffer& gameState)
{
    gameState.Fill(
        [this](Rollback::ByteWriter& writer)
        {
            writer.Field("hash");
            writer.Write(m_hash);
            for (std::size_t i = 0; i < m_positions.size(); ++i)
            {
                writer.Field("position", int(i));
                writer.Write(m_positions[i]);
            }
        });
}

void ToySimulation::LoadInputStates(std::span<const RollbackInput> inputs)
{
    for (std::size_t i = 0; i < inputs.size(); ++i)
        m_inputs[i].assign(inputs[i].m_data.Bytes().begin(), inputs[i].m_data.Bytes().end());
}

void ToySimulation::LoadHostEvent(const RollbackDataBuffer& hostEvent)
{
    m_loadedHostEvent.assign(hostEvent.Bytes().begin(), hostEvent.Bytes().end());
}

void ToySimulation::ApplyHostEvent(RollbackHistory&, RollbackFrame&)
{
    if (!m_loadedHostEvent.empty())
        Mix(m_loadedHostEvent);
}

void ToySimulation::AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber)
{
    Mix(std::uint64_t(int(substepFrameNumber)));
    if (m_substeps.BeginsFrame(substepFrameNumber))
    {
        for (int slot = 0; slot < frame.m_playerSlots.Capacity(); ++slot)
        {
            const std::string& player = frame.m_playerSlots[slot];
            Mix(std::uint64_t(frame.GetPlayerSlotState(slot)));
            Mix({reinterpret_cast<const std::uint8_t*>(player.data()), player.size()});
        }
        for (const PlayerChange& change : frame.m_playerEvents)
            Mix(std::uint64_t(change.m_player.m_level));
    }
    for (std::size_t i = 0; i < m_inputs.size(); ++i)
    {
        Mix(m_inputs[i]);
        m_positions[i] += m_inputs[i].empty() ? 0 : std::int8_t(m_inputs[i].front());
    }
    if (m_hash % 4 == 0)
        m_onEffect(m_hash);
}

void ToySimulation::InitialiseNewGameState(int gameMode)
{
    m_hash = std::uint64_t(gameMode);
    std::ranges::fill(m_positions, 0);
}

void ToySimulation::SaveLocalInputState(RollbackInput& input, int)
{
    input.m_data.Fill(m_localInput);
}

void ToySimulation::SaveHostEvent(RollbackDataBuffer& hostEvent)
{
    hostEvent.Fill(m_hostEvent);
}

// Players go on with what they do, except that the long inputs come alone.
void ToySimulation::PredictInputState(const RollbackInput& previous, RollbackInput& current)
{
    if (previous.m_data.Bytes().size() < 4)
        current.m_data.Assign(previous.m_data.Bytes());
}

void ToySimulation::PrepareHandshakeMessage(Rollback::ByteWriter& writer)
{
    writer.Write(std::int32_t(42));
}

Engine::Task<bool> ToySimulation::ProcessHandshakeMessage(
    Rollback::ByteReader& reader, Rollback::ByteWriter& responseWriter, Engine::CancellationToken)
{
    co_await m_getReady();
    responseWriter.Write(reader.Read<std::int32_t>());
    PlayerData{"somebody else", {1, 2}, 7, 70}.Serialise(responseWriter);
    co_return true;
}

std::optional<PlayerData> ToySimulation::ProcessHandshakeResponseMessage(Rollback::ByteReader& reader)
{
    if (reader.Read<std::int32_t>() != 42)
        return std::nullopt;
    PlayerData player;
    player.Deserialise(reader);
    return player;
}

void ToySimulation::Mix(std::uint64_t value)
{
    m_hash = (m_hash ^ value) * 0x9E3779B97F4A7C15;
    m_hash ^= m_hash >> 29;
}

void ToySimulation::Mix(std::span<const std::uint8_t> bytes)
{
    Mix(bytes.size());
    for (const std::uint8_t byte : bytes)
        Mix(byte);
}

} // namespace Rollback
