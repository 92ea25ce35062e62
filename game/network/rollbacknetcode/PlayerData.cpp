#include "game/network/rollbacknetcode/PlayerData.h"

#include <stdexcept>

namespace Rollback
{

void PlayerData::Serialise(Utils::ByteWriter& writer) const
{
    writer.WriteText(m_playerId, Utils::TextForm::OneByte);
    writer.WriteArray<std::int32_t>(m_boosts);
    writer.Write(m_level);
    writer.Write(m_xp);
    writer.WriteText(m_name, Utils::TextForm::TwoBytes);
}

void PlayerData::Deserialise(Utils::ByteReader& reader)
{
    reader.ReadText(m_playerId, Utils::TextForm::OneByte);
    reader.ReadArray(m_boosts);
    m_level = reader.Read<std::int32_t>();
    m_xp = reader.Read<std::int32_t>();
    reader.ReadText(m_name, Utils::TextForm::TwoBytes);
}

void PlayerChange::Serialise(Utils::ByteWriter& writer) const
{
    writer.Write(m_event);
    m_player.Serialise(writer);
}

void PlayerChange::Deserialise(Utils::ByteReader& reader)
{
    m_event = reader.Read<PlayerEvent>();
    if (m_event > PlayerEvent::Remove)
        throw std::out_of_range("Unknown player event");
    m_player.Deserialise(reader);
}

} // namespace Rollback
