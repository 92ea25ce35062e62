/*
 * Copies, compares and serialises only the bytes in use; what a longer content left behind them in
 * the storage never counts.
 */
#include "packages/rollback/RollbackDataBuffer.h"

#include <stdexcept>

namespace Rollback
{

void RollbackDataBuffer::Assign(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() > m_data.size())
        throw std::length_error("More data than the buffer can hold");
    std::ranges::copy(bytes, m_data.begin());
    m_size = bytes.size();
}

bool RollbackDataBuffer::operator==(const RollbackDataBuffer& other) const
{
    return std::ranges::equal(Bytes(), other.Bytes());
}

void RollbackDataBuffer::Serialise(Rollback::ByteWriter& writer) const
{
    writer.Write(std::uint16_t(m_size));
    writer.WriteBytes(Bytes());
}

void RollbackDataBuffer::Deserialise(Rollback::ByteReader& reader)
{
    // A length beyond this buffer's own capacity makes Assign throw, so received data can't
    // enlarge the buffer.
    const auto size = reader.Read<std::uint16_t>();
    Assign(reader.ReadBytes(size));
}

} // namespace Rollback
