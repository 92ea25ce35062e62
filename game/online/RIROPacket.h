#pragma once

#include "engine/text/EnumNames.h"
#include "game/utils/PlayerId.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

struct RIROPlayer;
class RIROPlayerManager;

// Messages between players outside of the simulation. Lower codes are those of the rollback session's messages.
enum class PacketCodes : int
{
    Emote = 10,
    MAX = 20
};
constexpr auto EnumNames(PacketCodes)
{
    return Engine::NamesBetween<PacketCodes::Emote, PacketCodes::Emote>();
}

struct RIROPacket
{
    struct EmojiPacket
    {
        PlayerId m_senderOverride{0}; // A bot, in whose name the host sends.
        std::int32_t m_id = 0;        // The emote's.

        std::string ToJSON() const;
        static std::optional<EmojiPacket> FromJSON(std::string_view json); // None for invalid data.

        void Visit(Engine::Archive& archive);
        bool operator==(const EmojiPacket&) const = default;
    };

    // None for an unknown code or invalid data.
    static std::optional<RIROPacket>
    Create(std::uint8_t code, std::string_view data, PlayerId from, PlayerId host, const RIROPlayerManager& players);

    PacketCodes m_code;
    const RIROPlayer* m_sender; // Null until the sender's RIROPlayer has arrived.
    bool m_fromHost;
    EmojiPacket m_data;
};

} // namespace Game
