#pragma once

#include "engine/objects/Asset.h"

#include <string>
#include <string_view>
#include <vector>

namespace Realtime
{

// How rooms are made, named and kept. A settings asset; the game gives the layer a copy of its own.
class RealtimeConfig : public Engine::Asset
{
public:
    struct RegionData
    {
        std::string m_name;       // To show.
        std::string m_token;      // The room service's code, in upper case.
        std::string m_roomPrefix; // Two upper-case characters that the region's room names begin with.

        void Visit(Engine::Archive& archive);
    };

    std::string m_roomCharacters;    // What generated room names are drawn from.
    int m_roomNameMaxCharacters = 0; // The length of those names, with the prefix.
    int m_reservePlayerSlotSeconds = 30;
    int m_reserveRoomSeconds = 30;
    int m_maxPlayers = 8;
    bool m_disconnectWhenApplicationPaused = false;

    // A player who holds the others up so many times may return. A time-out that comes as many seconds after the last
    // one as the delay says counts as the first again.
    int m_maxRetryKicks = 3;
    int m_retryKickDelay = 60;

    std::string m_version = "0.0.0"; // Three numbers. Only players of the same version meet.
    std::vector<RegionData> m_regions;

    // A hash of all that this device simulates matches by, set when it is known. Only players with the same meet.
    std::string m_matchRules;

    // None for an unknown region. Case doesn't matter.
    const RegionData* GetRegionDataFromToken(std::string_view token) const;
    const RegionData* GetRegionDataFromPrefix(std::string_view prefix) const;

    // Below 0 when version A is older than B or broken, 0 when they are equal.
    static int IsVersionAOlder(std::string_view versionA, std::string_view versionB);

    static void Describe(Engine::TypeBuilder<RealtimeConfig>& type);
};

// Room names begin with their region's prefix.
inline constexpr std::size_t RegionPrefixLength = 2;

// A room's name for the log, with only that prefix: by the whole one, anybody could enter a friends' room.
std::string HideCode(std::string_view roomName);

// Another settings asset, from the registry.
class RealtimeConnectionConfig : public Engine::Asset
{
public:
    // Applications of different versions never see each other's rooms. Without one they do, and their players hear that
    // the versions differ.
    std::string m_appVersion;

    static void Describe(Engine::TypeBuilder<RealtimeConnectionConfig>& type);
};

} // namespace Realtime
