/*
 * Reads the player levels and the experience for each place, and looks both up. Levels are found
 * by position, not by number, so the rows must lie in the order of SortKey and run from 1 without
 * gaps.
 */
#include "game/data/ProgressionTables.h"

#include "engine/text/ParseInteger.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

void PlayerLevelData::Visit(Engine::Archive& archive)
{
    archive.Field("ID", m_id);
    archive.Field("Color", m_color);
    archive.Field("Backing", m_backing);
    archive.Field("Flourish", m_flourish);
    archive.Field("reward_id", m_rewardID);
    archive.Field("xp_required", m_xpRequired);
}

int PlayerLevelData::SortKey() const
{
    // "LEVEL_12" and "LEVEL_12_X" both give 12. Without a '_', find returns npos, which plus 1
    // wraps to 0, so the whole id is parsed.
    const std::string_view rest = std::string_view(m_id).substr(m_id.find('_') + 1);
    if (const auto level = Engine::ParseInteger<int>(rest.substr(0, rest.find('_'))))
        return *level;
    throw std::invalid_argument("the id '" + m_id + "' has no level number behind its '_'");
}

const PlayerLevelData* PlayerLevelBalancingData::GetPlayerLevelData(int playerLevel) const
{
    if (playerLevel <= 0 || Data().empty())
        Core::Log::Error(LogID::BALANCING, "Invalid PLayer Level for GetPlayerLevelData: {0}", playerLevel);
    if (Data().empty())
        return nullptr;
    // With 50 rows, level 60 gives index 49 and level 0 gives index 0. The check for an empty
    // table must come first, as clamp needs an upper bound of at least 1.
    return &Data()[std::size_t(std::clamp(playerLevel, 1, int(Data().size())) - 1)];
}

void XPPlacementData::Visit(Engine::Archive& archive)
{
    archive.Field("Placement", m_placement);
    archive.Field("XP", m_xp);
}

int XPBalancingData::GetXPFromPlacement(int placement) const
{
    const XPPlacementData* row = Find(&XPPlacementData::m_placement, placement);
    return row ? row->m_xp : 0;
}

} // namespace Game
