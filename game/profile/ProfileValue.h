#pragma once

#include "game/profile/PlayerProfile.h"
#include "game/utils/DataSerialisation.h"
#include "packages/core/text/ForeignJson.h"

namespace Game
{

enum class ProfileKind
{
    Progress, // What the player has won and spent. Where two phones have gone on with it, the player has to choose.
    Note      // All else: settings, what they have seen or are offered, and so on. The newer one goes on by itself.
};

// One value of the player's profile under its name in the code:
//
//     inline static const ProfileInt TotalGamesPlayed{ProfileKind::Note, "TotalGamesPlayed", 0};
//     TotalGamesPlayed.Set(TotalGamesPlayed.Get() + 1);
template<auto Read, auto Write, class T>
struct ProfileValue
{
    ProfileKind m_kind;
    std::string_view m_key;
    T m_default = {}; // When it was never set.

    T Get() const { return Read(m_key, m_default); }
    void Set(const T& value) const
    {
        const bool isProgress = m_kind == ProfileKind::Progress && Get() != value;
        Write(m_key, value);
        if (isProgress)
            PlayerProfile::CountProgress();
    }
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
    ProfileKind m_kind;
    std::string_view m_key;

    std::optional<T> Get() const
    {
        return ReadSavedRecord<T>(m_key, Core::ReadForeignJson(PlayerProfile::GetString(m_key, "")));
    }
    void Set(const std::optional<T>& record) const
    {
        ProfileString{m_kind, m_key}.Set(DataSerialisation::SerialiseToJSON(record));
    }
};

// Empty when it was never set.
template<class T>
struct ProfileRecords
{
    ProfileKind m_kind;
    std::string_view m_key;

    std::vector<T> Get() const { return Read(PlayerProfile::GetString(m_key, "")); }
    // As another profile has them.
    std::vector<T> Read(std::string_view text) const
    {
        std::vector<T> records;
        const Engine::JsonValue data = Core::ReadForeignJson(text);
        if (const auto* list = data.As<Engine::JsonList>())
            for (const Engine::JsonValue& item : *list)
                if (std::optional<T> record = ReadSavedRecord<T>(m_key, item))
                    records.push_back(std::move(*record));
        return records;
    }
    void Set(const std::vector<T>& records) const
    {
        ProfileString{m_kind, m_key}.Set(DataSerialisation::SerialiseToJSON(records));
    }
};

} // namespace Game
