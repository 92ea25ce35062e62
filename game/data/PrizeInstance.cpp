/*
 * Ties a prize's members to their stored names; only the type goes through Require, the others
 * through Field.
 */
#include "game/data/PrizeInstance.h"

#include "engine/objects/Values.h"

namespace Game
{

void PrizeInstance::Visit(Engine::Archive& archive)
{
    archive.Require("type", m_type);
    archive.Field("data", m_data);
    archive.Field("secondaryData", m_secondaryData);
    archive.Field("quantity", m_quantity);
    archive.Field("text", m_analyticsText);
}

} // namespace Game
