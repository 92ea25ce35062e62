/*
 * Maps chest rows to their stored fields and answers the look-ups by id, by weight and by
 * position. All of them work on Data(), which Load has sorted.
 */
#include "game/data/ChestTables.h"

#include "engine/random/Random.h"

namespace Game
{

void ChestDefinition::Visit(Engine::Archive& archive)
{
    archive.Field("ID", m_chestID);
    archive.Field("Type", m_type);
    archive.Field("reward_id", m_rewardID);
    archive.Field("purchase_cost", m_price);
    archive.Field("Time", m_timeToOpen);
}

void GachaChestDefinition::Visit(Engine::Archive& archive)
{
    archive.Field("chest_id", m_chestID);
    archive.Field("weight", m_weight);
}

const ChestDefinition* ChestBalancingData::GetChest(std::string_view chestID) const
{
    // If several rows share the id, the first in sorted order is taken.
    return Find(&ChestDefinition::m_chestID, chestID);
}

std::string GachaChestTable::GetRandomChestID() const
{
    if (Data().size() == 1)
        return Data().front().m_chestID; // Draws nothing, as there is nothing to choose.
    float total = 0;
    for (const GachaChestDefinition& chest : Data())
        total += chest.m_weight;
    // With weights 1 and 3 the total is 4. A draw of 2.5 passes the first chest, leaves 1.5 and
    // picks the second.
    float drawn = Engine::Random::Current().Range(0.0F, total);
    for (const GachaChestDefinition& chest : Data())
    {
        if (drawn <= chest.m_weight)
            return chest.m_chestID;
        drawn -= chest.m_weight;
    }
    return "";
}

std::string NUFChestBalancingData::GetChestID(std::size_t index) const
{
    // The index counts in sorted order: by version, test group and chest id.
    return index < Data().size() ? Data()[index].m_chestID : "";
}

} // namespace Game
