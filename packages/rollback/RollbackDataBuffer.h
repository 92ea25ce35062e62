#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"

#include <utility>

namespace Rollback
{

// The bytes of a game state, an input or a host event, which only the game can read. The capacity is allocated once:
// moving a buffer swaps the two.
class RollbackDataBuffer
{
public:
    RollbackDataBuffer() = default;
    explicit RollbackDataBuffer(std::size_t capacity) : m_data(capacity) {}
    RollbackDataBuffer(RollbackDataBuffer&& other) noexcept { Swap(other); }
    RollbackDataBuffer& operator=(RollbackDataBuffer&& other) noexcept
    {
        Swap(other);
        return *this;
    }

    std::span<const std::uint8_t> Bytes() const { return std::span(m_data).first(m_size); }
    bool IsEmpty() const { return m_size == 0; }
    void Clear() { m_size = 0; }

    // Fails with a std::length_error for more than the capacity, and changes nothing then.
    void Assign(std::span<const std::uint8_t> bytes);

    // Replaces the content by what `write(ByteWriter&)` writes.
    template<class Write>
    void Fill(const Write& write)
    {
        Rollback::ByteWriter writer(m_data, m_fields);
        write(writer);
        m_size = writer.Written().size();
    }
    Rollback::ByteReader Reader() const { return Rollback::ByteReader(Bytes()); }

    // From now on, Fill lists the names that its writer gives to the fields.
    void NameFields(std::vector<Rollback::ByteField>& fields) { m_fields = &fields; }

    bool operator==(const RollbackDataBuffer& other) const;

    void Serialise(Rollback::ByteWriter& writer) const;
    void Deserialise(Rollback::ByteReader& reader);

private:
    void Swap(RollbackDataBuffer& other) noexcept
    {
        std::swap(m_data, other.m_data);
        std::swap(m_size, other.m_size);
        std::swap(m_fields, other.m_fields);
    }

    std::vector<std::uint8_t> m_data;
    std::size_t m_size = 0;
    std::vector<Rollback::ByteField>* m_fields = nullptr;
};

// One player's input for one frame. No bytes mean no input.
struct RollbackInput
{
    RollbackDataBuffer m_data;
    bool m_predicted = false; // The player's own input may still replace it.

    void SetNoInput() { m_data.Clear(); }
};

} // namespace Rollback
