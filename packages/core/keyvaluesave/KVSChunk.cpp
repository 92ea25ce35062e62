/*
 * Keeps the last encoded bytes next to the decoded content, so that an unchanged chunk is written
 * without encoding it again. A custom chunk hands everything to its parser once it has one.
 */
#include "packages/core/keyvaluesave/KVSChunk.h"

#include "packages/core/keyvaluesave/KVSSerializer.h"

namespace Core
{

const std::vector<std::uint8_t>& KVSChunk::ToBytes(bool forceReserialize)
{
    if (forceReserialize || m_lastSerialized.empty() || IsModified())
    {
        m_lastSerialized = KVSSerializer::Serialize(m_data);
        // Comes after the encoding: if that throws, the changes stay marked for the next attempt.
        SetIsModified(false);
    }
    return m_lastSerialized;
}

void KVSChunk::Load(std::span<const std::uint8_t> data)
{
    m_data = KVSSerializer::Deserialize(data);
    m_lastSerialized = {data.begin(), data.end()}; // The data may be the old bytes themselves.
}

const std::vector<std::uint8_t>& KVSCustomChunk::ToBytes(bool forceReserialize)
{
    return m_customParser ? m_customParser->ToBytes(forceReserialize) : m_loadedBytes;
}

void KVSCustomChunk::Load(std::span<const std::uint8_t> data)
{
    // The parser goes first, so that bytes it refuses don't replace the loaded ones.
    if (m_customParser)
        m_customParser->Load(data);
    m_loadedBytes = {data.begin(), data.end()};
}

void KVSCustomChunk::SetIsModified(bool modified)
{
    if (m_customParser)
        m_customParser->SetIsModified(modified);
}

} // namespace Core
