#include "packages/rollback/ByteReader.h"

#include "engine/text/Utf16.h"

#include <stdexcept>

namespace Rollback
{

std::span<const std::uint8_t> ByteReader::ReadBytes(std::size_t count)
{
    if (!CanRead(count))
        throw std::overflow_error("Reading past the end of the buffer");
    const auto bytes = m_bytes.subspan(m_position, count);
    m_position += count;
    return bytes;
}

void ByteReader::ReadText(std::string& text, TextForm form)
{
    const auto count = Read<std::uint32_t>();
    const auto bytes = ReadBytes(count * UnitSize(form));
    const auto unit = [&](std::size_t i) -> char16_t
    { return form == TextForm::OneByte ? bytes[i] : char16_t(bytes[2 * i] | bytes[2 * i + 1] << 8); };

    text.clear();
    std::size_t i = 0;
    for (; i < count && unit(i) < 0x80; ++i)
        text += char(unit(i));
    if (i == count)
        return;

    std::u16string units;
    for (i = 0; i < count; ++i)
        units += unit(i);
    text = Engine::ToUtf8(units);
}

} // namespace Rollback
