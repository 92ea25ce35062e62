#include "game/rooms/RealtimeConfig.h"

#include "engine/objects/Values.h"
#include "engine/text/ParseInteger.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

#include <algorithm>
#include <array>
#include <optional>

namespace Realtime
{

using Core::Log;
using Rollback::LogID::ROOMSERVICE;

namespace
{

const Engine::RegisteredType<RealtimeConfig> s_config;
const Engine::RegisteredType<RealtimeConnectionConfig> s_connectionConfig;

std::optional<std::array<std::string_view, 3>> SplitVersion(std::string_view version)
{
    const std::size_t first = version.find('.');
    const std::size_t last = version.rfind('.');
    if (std::ranges::count(version, '.') == 2)
        return {{version.substr(0, first), version.substr(first + 1, last - first - 1), version.substr(last + 1)}};
    Log::Exception(ROOMSERVICE, Engine::Format("Formatting of RealtimeConfig Version {0} is invalid", version));
    return std::nullopt;
}

const RealtimeConfig::RegionData*
Find(const std::vector<RealtimeConfig::RegionData>& regions, std::string_view code, auto field)
{
    std::string upper(code);
    std::ranges::transform(upper, upper.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; });
    const auto found = std::ranges::find(regions, upper, field);
    return found == regions.end() ? nullptr : &*found;
}

} // namespace

const RealtimeConfig::RegionData* RealtimeConfig::GetRegionDataFromToken(std::string_view token) const
{
    return Find(m_regions, token, &RegionData::m_token);
}

const RealtimeConfig::RegionData* RealtimeConfig::GetRegionDataFromPrefix(std::string_view prefix) const
{
    return Find(m_regions, prefix, &RegionData::m_roomPrefix);
}

int RealtimeConfig::IsVersionAOlder(std::string_view versionA, std::string_view versionB)
{
    if (versionA == versionB)
        return 0;
    const auto partsA = SplitVersion(versionA);
    if (!partsA)
        return -1;
    const auto partsB = SplitVersion(versionB);
    if (!partsB)
        return 1;
    for (std::size_t i = 0; i < partsA->size(); ++i)
    {
        const std::optional<int> a = Engine::ParseInteger<int>((*partsA)[i]);
        const std::optional<int> b = Engine::ParseInteger<int>((*partsB)[i]);
        if (!a || !b)
        {
            Log::Error(ROOMSERVICE, "Realtime Config Version {0} is invalidly formatted.", a ? versionB : versionA);
            return -1;
        }
        if (*a != *b)
            return *a < *b ? -1 : 1;
    }
    Log::Error(ROOMSERVICE, "Realtime Config Version comparison failed");
    return -1;
}

std::string HideCode(std::string_view roomName)
{
    return roomName.empty() ? "" : std::string(roomName.substr(0, RegionPrefixLength)) + "***";
}

void RealtimeConfig::RegionData::Visit(Engine::Archive& archive)
{
    archive.Field("Name", m_name);
    archive.Field("Token", m_token);
    archive.Field("RoomPrefix", m_roomPrefix);
}

void RealtimeConfig::Describe(Engine::TypeBuilder<RealtimeConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &RealtimeConfig::m_roomCharacters, &RealtimeConfig::m_roomNameMaxCharacters,
        &RealtimeConfig::m_reservePlayerSlotSeconds, &RealtimeConfig::m_reserveRoomSeconds,
        &RealtimeConfig::m_maxPlayers, &RealtimeConfig::m_disconnectWhenApplicationPaused,
        &RealtimeConfig::m_maxRetryKicks>();
    type.Field<&RealtimeConfig::m_retryKickDelay>("m_retryGracePeriodDelay");
    type.Fields<&RealtimeConfig::m_version, &RealtimeConfig::m_regions>();
}

void RealtimeConnectionConfig::Describe(Engine::TypeBuilder<RealtimeConnectionConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&RealtimeConnectionConfig::m_appVersion>();
}

} // namespace Realtime
