#include "game/online/RIROPacket.h"

#include "game/online/RIROPlayerManager.h"
#include "game/utils/DataSerialisation.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;

void RIROPacket::EmojiPacket::Visit(Engine::Archive& archive)
{
    archive.Field("SenderOverride", m_senderOverride);
    archive.Field("ID", m_id);
}

std::string RIROPacket::EmojiPacket::ToJSON() const
{
    return DataSerialisation::SerialiseToJSON(*this);
}

std::optional<RIROPacket::EmojiPacket> RIROPacket::EmojiPacket::FromJSON(std::string_view json)
{
    try
    {
        return DataSerialisation::DeserializeJSON<EmojiPacket>(json);
    }
    catch (const Engine::JsonError& error)
    {
        Log::Exception(LogID::REALTIME, error.what());
        return std::nullopt;
    }
}

std::optional<RIROPacket> RIROPacket::Create(
    std::uint8_t code, std::string_view data, PlayerId from, PlayerId host, const RIROPlayerManager& players)
{
    if (PacketCodes(code) != PacketCodes::Emote)
        return std::nullopt;
    const std::optional<EmojiPacket> emoji = EmojiPacket::FromJSON(data);
    if (!emoji)
    {
        Log::Error(LogID::REALTIME, "Failed to deserialize!");
        return std::nullopt;
    }
    const bool fromHost = from == host;
    const PlayerId sender = fromHost && emoji->m_senderOverride > PlayerId(0) ? emoji->m_senderOverride : from;
    return RIROPacket{PacketCodes::Emote, players.GetPlayerByID(sender), fromHost, *emoji};
}

} // namespace Game
