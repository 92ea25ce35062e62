#pragma once

#include "game/profile/PlayerProfile.h"
#include "game/utils/DataSerialisation.h"

namespace Game
{

// One value of the player's profile under its name in the code:
//
//     inline static const ProfileInt TotalGamesPlayed{"TotalGamesPlayed", 0};
//     TotalGamesPlayed.Set(TotalGamesPlayed.Get() + 1);
template<auto Read, auto Write, class T>
struct ProfileValue
{
    std::string_view m_key;
    T m_default = {}; // When it was never set.

    T Get() const { return Read(m_key, m_default); }
    void Set(const T& value) const { Write(m_key, value); }
};

using ProfileBool = ProfileValue<PlayerProfile::GetBool, PlayerProfile::SetBool, bool>;
using ProfileInt = ProfileValue<PlayerProfile::GetInt, PlayerProfile::SetInt, std::int32_t>;
using ProfileFloat = ProfileValue<PlayerProfile::GetFloat, PlayerProfile::SetFloat, float>;
using ProfileString = ProfileValue<PlayerProfile::GetString, PlayerProfile::SetString, std::string>;
using ProfileDateTime = ProfileValue<PlayerProfile::GetDateTime, PlayerProfile::SetDateTime, Engine::DateTime>;
using ProfileIntList = ProfileValue<PlayerProfile::GetIntList, PlayerProfile::SetIntList, std::vector<std::int32_t>>;
using ProfileIntSet = ProfileValue<PlayerProfile::GetIntSet, PlayerProfile::SetIntSet, std::set<std::int32_t>>;

// A record, or none. The record's class needs to be known only where the value is used.
template<class T>
struct ProfileRecord
{
    std::string_view m_key;

    std::optional<T> Get() const { return DataSerialisation::DeserializeJSON<T>(PlayerProfile::GetString(m_key, "")); }
    void Set(const std::optional<T>& record) const
    {
        PlayerProfile::SetString(m_key, DataSerialisation::SerialiseToJSON(record));
    }
};

// Empty when it was never set.
template<class T>
struct ProfileRecords
{
    std::string_view m_key;

    std::vector<T> Get() const
    {
        return DataSerialisation::DeserializeJSONToList<T>(PlayerProfile::GetString(m_key, ""))
            .value_or(std::vector<T>());
    }
    void Set(const std::vector<T>& records) const
    {
        PlayerProfile::SetString(m_key, DataSerialisation::SerialiseToJSON(records));
    }
};

} // namespace Game
