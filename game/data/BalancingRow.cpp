#include "game/data/BalancingRow.h"

#include "game/utils/Utils.h"

namespace Game
{

void BalancingRow::LoadVersion(const Engine::JsonDictionary& data)
{
    if (const auto number = data.Find<std::int32_t>(MIN_CLIENT_VERSION_KEY))
        m_minClientVersion = Utils::VersionIntToString(*number);
    else
        m_minClientVersion = data.Get(MIN_CLIENT_VERSION_KEY, m_minClientVersion);
    m_abVersion = data.Get(AB_VERSION_KEY, m_abVersion);
}

void BalancingRow::SaveVersion(Engine::JsonDictionary& data) const
{
    data[std::string(MIN_CLIENT_VERSION_KEY)] = m_minClientVersion;
    data[std::string(AB_VERSION_KEY)] = m_abVersion;
}

} // namespace Game
