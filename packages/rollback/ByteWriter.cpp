#include "packages/rollback/ByteWriter.h"

#include "engine/text/Utf16.h"

#include <stdexcept>

namespace Rollback
{

ByteWriter::ByteWriter(std::size_t initialSize, std::size_t maxSize)
    : m_own(initialSize),
      m_bytes(m_own),
      m_maxCapacity(std::max(initialSize, maxSize))
{
}

ByteWriter::ByteWriter(std::span<std::uint8_t> bytes, std::vector<ByteField>* fields)
    : m_bytes(bytes),
      m_maxCapacity(bytes.size()),
      m_fields(fields)
{
}

void ByteWriter::WriteBytes(std::span<const std::uint8_t> bytes)
{
    std::ranges::copy(bytes, Take(bytes.size()));
}

void ByteWriter::WriteText(std::string_view text, TextForm form)
{
    const auto writeUnits = [this, form](const auto& units)
    {
        if (!TryReserve(sizeof(std::uint32_t) + units.size() * UnitSize(form)))
            throw std::overflow_error("Writing past the end of the buffer");
        Write(std::uint32_t(units.size()));
        for (const char16_t unit : units)
            if (form == TextForm::OneByte)
                Write(std::uint8_t(unit));
            else
                Write(unit);
    };
    if (std::ranges::all_of(text, [](char c) { return c >= 0; }))
        writeUnits(text);
    else
        writeUnits(Engine::ToUtf16(text));
}

void ByteWriter::Seek(std::size_t position)
{
    m_length = std::max(m_length, m_position);
    m_position = std::min(position, m_bytes.size());
}

void ByteWriter::Clear()
{
    m_position = 0;
    m_length = 0;
}

std::uint8_t* ByteWriter::Take(std::size_t count)
{
    if (!TryReserve(count))
        throw std::overflow_error("Writing past the end of the buffer");
    std::uint8_t* place = m_bytes.data() + m_position;
    m_position += count;
    return place;
}

bool ByteWriter::Grow(std::size_t count)
{
    if (count > m_maxCapacity - m_position)
        return false;
    m_own.resize(std::min(std::max(m_own.size() * 2, m_position + count), m_maxCapacity));
    m_bytes = m_own;
    return true;
}

} // namespace Rollback
