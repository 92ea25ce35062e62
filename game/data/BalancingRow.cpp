#include "game/data/BalancingRow.h"

#include "game/data/ClientVersion.h"

namespace Game
{

void BalancingRow::VisitVersion(Engine::Archive& archive)
{
    std::int32_t number = 0;
    if (archive.IsReading() && archive.Field(MIN_CLIENT_VERSION_KEY, number))
        m_minClientVersion = VersionIntToString(number);
    else
        archive.Field(MIN_CLIENT_VERSION_KEY, m_minClientVersion);
    archive.Field(AB_VERSION_KEY, m_abVersion);
}

} // namespace Game
