#pragma once

#include "game/profile/PlayerProfile.h"
#include "game/utils/DataSerialisation.h"
#include "packages/core/text/ForeignJson.h"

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

// Tells of a saved record that can't be read. The game goes on without it.
void ReportUnreadableRecord(std::string_view key, const std::exception& error);

// None for what is no record, or an empty one.
template<class T>
std::optional<T> ReadSavedRecord(std::string_view key, const Engine::JsonValue& data)
{
    const auto* fields = data.As<Engine::JsonDictionary>();
    if (!fields || fields->Empty())
        return std::nullopt;
    try
    {
        return Engine::FromJson<T>(data);
    }
    catch (const std::exception& error)
    {
        ReportUnreadableRecord(key, error);
        return std::nullopt;
    }
}

// A record, or none. The record's class needs to be known only where the value is used.
template<class T>
struct ProfileRecord
{
    std::string_view m_key;

    std::optional<T> Get() const
    {
        return ReadSavedRecord<T>(m_key, Core::ReadForeignJson(PlayerProfile::GetString(m_key, "")));
    }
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
        std::vector<T> records;
        const Engine::JsonValue data = Core::ReadForeignJson(PlayerProfile::GetString(m_key, ""));
        if (const auto* list = data.As<Engine::JsonList>())
            for (const Engine::JsonValue& item : *list)
                if (std::optional<T> record = ReadSavedRecord<T>(m_key, item))
                    records.push_back(std::move(*record));
        return records;
    }
    void Set(const std::vector<T>& records) const
    {
        PlayerProfile::SetString(m_key, DataSerialisation::SerialiseToJSON(records));
    }
};

} // namespace Game
