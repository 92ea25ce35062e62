/*
 * Writes and reads players and their joins and leaves as plain fields without names or tags, so
 * each Deserialise has to read in the same order and with the same widths as its Serialise.
 */
#include "packages/rollback/PlayerData.h"

#include <stdexcept>

namespace Rollback
{

void PlayerData::Serialise(Rollback::ByteWriter& writer) const
{
    writer.WriteText(m_playerId, Rollback::TextForm::OneByte);
    writer.WriteArray<std::int32_t>(m_boosts);
    writer.Write(m_level);
    writer.Write(m_xp);
    writer.WriteText(m_name, Rollback::TextForm::TwoBytes);
}

void PlayerData::Deserialise(Rollback::ByteReader& reader)
{
    reader.ReadText(m_playerId, Rollback::TextForm::OneByte);
    reader.ReadArray(m_boosts);
    m_level = reader.Read<std::int32_t>();
    m_xp = reader.Read<std::int32_t>();
    reader.ReadText(m_name, Rollback::TextForm::TwoBytes);
}

void PlayerChange::Serialise(Rollback::ByteWriter& writer) const
{
    writer.Write(m_event);
    m_player.Serialise(writer);
}

void PlayerChange::Deserialise(Rollback::ByteReader& reader)
{
    m_event = reader.Read<PlayerEvent>();
    // A byte can hold values that the enum lacks, and RollbackFrame would take anything but Remove
    // for a join.
    if (m_event > PlayerEvent::Remove)
        throw std::out_of_range("Unknown player event");
    m_player.Deserialise(reader);
}

} // namespace Rollback
