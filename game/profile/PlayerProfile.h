#pragma once

#include "engine/events/Event.h"
#include "engine/time/DateTime.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Core
{
class KVSDictionary;
} // namespace Core

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// A key of the profile, with the name of the type that it was first written as.
struct PlayerPrefData
{
    std::string m_key;
    std::string m_valueType;

    void Visit(Engine::Archive& archive);
};

struct AllKeys
{
    std::vector<PlayerPrefData> m_keys;

    void Visit(Engine::Archive& archive);
};

// Everything that the game remembers of its player, by key: a chunk of the application's save. The game's own keys have
// names in RIROSave.
//
// What is written here counts as a note. What the player wins and spends is a ProfileValue of the kind Progress.
//
// A key keeps its type: reading it as another one is a Core::KVSTypeException. Changes are in memory until Save, Flush
// or the end of the frame.
class PlayerProfile
{
public:
    PlayerProfile() = delete;

    using Key = std::string_view;

    static bool HasKey(Key key);
    static bool GetBool(Key key, bool defaultValue);
    static void SetBool(Key key, bool value);
    static std::int32_t GetInt(Key key, std::int32_t defaultValue);
    static void SetInt(Key key, std::int32_t value);
    static std::int64_t GetLong(Key key, std::int64_t defaultValue);
    static void SetLong(Key key, std::int64_t value);
    static float GetFloat(Key key, float defaultValue);
    static void SetFloat(Key key, float value);
    static std::string GetString(Key key, std::string_view defaultValue);
    static void SetString(Key key, std::string_view value);

    // In UTC. A date that an older version kept as text is rewritten when it is read.
    static Engine::DateTime GetDateTime(Key key, Engine::DateTime defaultValue);
    static void SetDateTime(Key key, Engine::DateTime value);

    static std::vector<std::string> GetList(Key key, const std::vector<std::string>& defaultValue);
    static void SetList(Key key, const std::vector<std::string>& values);
    static std::vector<std::int32_t> GetIntList(Key key, const std::vector<std::int32_t>& defaultValue);
    static void SetIntList(Key key, const std::vector<std::int32_t>& values);
    static std::set<std::int32_t> GetIntSet(Key key, const std::set<std::int32_t>& defaultValue);
    static void SetIntSet(Key key, const std::set<std::int32_t>& values);

    // Numbers by number, under one key. The dictionary is made when it is first asked for.
    static std::shared_ptr<Core::KVSDictionary> GetDict(Key dictKey);
    static std::int32_t GetDictValue(Key dictKey, std::int32_t key, std::int32_t defaultValue);
    static void SetDictValue(Key dictKey, std::int32_t key, std::int32_t value);
    static void ClearDictValue(Key dictKey, std::int32_t key);

    static void DeleteKey(Key key);

    // The player has won or spent something. Values of the kind Progress call it themselves.
    static void CountProgress();
    // With whether it was paid for.
    static Engine::Event<bool>& OnProgress();
    // All that the player gets while it lives is paid for.
    class PaidScope
    {
    public:
        PaidScope();
        ~PaidScope();
        PaidScope(const PaidScope&) = delete;
        PaidScope& operator=(const PaidScope&) = delete;

    private:
        const bool m_wasPaid;
    };

    static void Save();
    // As Save, but quietly when nothing changed.
    static void Flush();
    // Waits until all of it is on the disk. False when it can't get there.
    static bool SaveNow();

    // Empties the whole save, the other chunks included.
    static void DeleteAll();
    // Forgets the preferences too, and quits the application.
    static void DeleteSave();

    // While it is disabled, the profile can be read, but not changed or saved. Dictionary values and Flush go on.
    static bool IsEnabled();
    static void SetIsEnabled(bool enabled);

    // Every key that was written, except those of dictionaries.
    static const AllKeys& GetAllSavedKeys();

    // Moves what an older version kept in the preferences: its keys, and one value at a time.
    static const AllKeys& GetPreferencesKeys();
    static void MigrateData(const PlayerPrefData& data);

    static constexpr std::uint16_t PLAYER_PROFILE_CHUNK = 1;
    static constexpr std::string_view ALL_KEYS_KEY = "all_keys";
};

} // namespace Game
