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

// What peers tell each other beside the match. Lower codes belong to the match itself.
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
        PlayerId m_senderOverride{0}; // The host may speak for a bot.
        std::int32_t m_id = 0;        // Of the emote.

        std::string ToJSON() const;
        static std::optional<EmojiPacket> FromJSON(std::string_view json); // None for what is no emote.

        void Visit(Engine::Archive& archive);
        bool operator==(const EmojiPacket&) const = default;
    };

    // None for an unknown code or broken data.
    static std::optional<RIROPacket>
    Create(std::uint8_t code, std::string_view data, PlayerId from, PlayerId host, const RIROPlayerManager& players);

    PacketCodes m_code;
    const RIROPlayer* m_sender; // Null for a player who hasn't told who they are.
    bool m_fromHost;
    EmojiPacket m_data;
};

} // namespace Game
