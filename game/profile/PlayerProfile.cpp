/*
 * Reads and writes typed values in one chunk of the default save and keeps, in the same chunk, a
 * JSON list of the written keys with their types. Typed setters go through Write, which drops the
 * change while the profile is disabled and otherwise stores the value and then lists its key.
 * Getters ask the store directly, and dictionary values bypass both the switch and the list. The
 * list is cached in the shared state along with its saved text, and that text shows whether the
 * cache still belongs to the current save.
 */
#include "game/profile/PlayerProfile.h"

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "engine/preferences/Preferences.h"
#include "engine/text/ParseInteger.h"
#include "game/profile/LogID.h"
#include "game/utils/DataSerialisation.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"

#include <iomanip>
#include <sstream>

namespace Game
{

using Core::KeyValueSave;
using Core::KVSList;

namespace
{

struct State
{
    bool m_isEnabled = true;
    // None until a list is first loaded. GetPreferencesKeys reads the old preferences only in that
    // case.
    std::optional<AllKeys> m_cachedAllKeys;
    std::string m_cachedText; // As the save has them.
    Engine::Event<bool> m_onProgress;
    // What the handlers of m_onProgress are given; true while a PaidScope lives.
    bool m_isPaid = false;
};
const Engine::ApplicationState<State> s_state;

constexpr std::uint16_t CHUNK = PlayerProfile::PLAYER_PROFILE_CHUNK;

// The names of the value types in the list of keys.
constexpr std::string_view INT = "System.Int32";
constexpr std::string_view LONG = "System.Int64";
constexpr std::string_view FLOAT = "System.Single";
constexpr std::string_view BOOL = "System.Boolean";
constexpr std::string_view STRING = "System.String";
constexpr std::string_view DATE_TIME = "System.DateTime";
constexpr std::string_view STRING_LIST = "System.Collections.Generic.List`1[System.String]";
constexpr std::string_view INT_LIST = "System.Collections.Generic.List`1[System.Int32]";
constexpr std::string_view INT_SET = "System.Collections.Generic.HashSet`1[System.Int32]";

KeyValueSave& Store()
{
    return Core::DefaultSave::Instance();
}

// ---- The list of keys ----------------------------------------------------------------------------------------------

void CacheAllKeys()
{
    // Kept so that GetAllSavedKeys can compare it with the text in the save.
    s_state->m_cachedText = DataSerialisation::SerialiseToJSON(*s_state->m_cachedAllKeys);
    // Goes to the store directly. Through Write, the list would be entered in itself as one more
    // key.
    Store().SetString(PlayerProfile::ALL_KEYS_KEY, s_state->m_cachedText, CHUNK);
}

// Makes the list in the text the cached one and writes it to the save at once, so that both agree
// wherever the text came from. Unreadable text gives an empty list and an error on the console; an
// empty text gives no error.
const AllKeys& LoadAllKeys(std::string_view json)
{
    std::optional<AllKeys> keys;
    try
    {
        keys = DataSerialisation::DeserializeJSON<AllKeys>(json);
    }
    catch (const Engine::JsonError&)
    {
    }
    if (!keys && !json.empty())
        Engine::Console::Current().Error("Loaded bad PlayerPrefKeyList. Remaking");
    s_state->m_cachedAllKeys = std::move(keys).value_or(AllKeys());
    CacheAllKeys();
    return *s_state->m_cachedAllKeys;
}

// Lists a key at its first write only. Later writes find it there and leave the recorded type as
// it is.
void CacheKey(std::string_view key, std::string_view type)
{
    // Asking through GetAllSavedKeys makes sure that the cache is filled and belongs to the
    // current save before it is changed below.
    const std::vector<PlayerPrefData>& keys = PlayerProfile::GetAllSavedKeys().m_keys;
    if (std::ranges::find(keys, key, &PlayerPrefData::m_key) != keys.end())
        return;
    s_state->m_cachedAllKeys->m_keys.push_back({std::string(key), std::string(type)});
    CacheAllKeys();
}

// ---- Values --------------------------------------------------------------------------------------------------------

template<class Set, class T>
void Write(std::string_view key, Set set, T value, std::string_view type)
{
    // Leaves before both steps, so that a disabled profile gets neither the value nor an entry in
    // the list.
    if (!s_state->m_isEnabled)
        return;
    (Store().*set)(key, std::move(value), CHUNK);
    CacheKey(key, type);
}

// Builds a vector or a set from a saved list. For a vector, inserting at the end keeps the order;
// for a set the position is just a hint and duplicates fall away, so 3, 3, 5 becomes {3, 5}. A
// missing list gives the default, but an empty one gives an empty container.
template<class Values, class Item>
Values ReadItems(std::string_view key, const Values& defaultValue, Item (KVSList::*get)(std::size_t) const)
{
    const std::shared_ptr<KVSList> list = Store().GetList(key, false, CHUNK);
    if (!list)
        return defaultValue;
    Values values;
    for (std::size_t i = 0; i < list->Count(); ++i)
        values.insert(values.end(), (*list.*get)(i));
    return values;
}

template<class Values, class Item>
void WriteItems(std::string_view key, const Values& values, void (KVSList::*add)(Item), std::string_view type)
{
    // A new list each time, instead of changing the saved one, so that Write can still drop it
    // while the profile is disabled.
    auto list = std::make_shared<KVSList>();
    for (const auto& value : values)
        (*list.*add)(value);
    Write(key, &KeyValueSave::SetList, std::move(list), type);
}

// As Engine::Format writes a date.
Engine::DateTime ParseDateTime(const std::string& text)
{
    std::tm parts{};
    std::istringstream(text) >> std::get_time(&parts, "%m/%d/%Y %H:%M:%S");
    // std::tm counts years from 1900 and months from 0, so 124 and 0 stand for January 2024.
    const auto date = Engine::DateTime::FromParts(
        {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec, 0},
        Engine::DateTime::Kind::Utc);
    // The result of the parse isn't tested above. Writing the date out again and comparing catches
    // a failed parse as well as text left over after the seconds, which std::get_time would not
    // notice.
    if (Engine::Format("{0}", date) != text)
        throw Engine::FormatError("No date and time: " + text);
    return date;
}

// Takes nothing but a JSON list in which each item is a text; an empty list is fine. Anything else
// throws, which stops MigrateData before it deletes the preference.
std::vector<std::string> ParseList(std::string_view json)
{
    const Engine::JsonValue value = Engine::JSON::Deserialise(json);
    const auto* list = value.As<Engine::JsonList>();
    if (!list)
        throw Engine::FormatError("No list: " + std::string(json));
    std::vector<std::string> texts;
    for (const Engine::JsonValue& item : *list)
    {
        const auto* text = item.As<std::string>();
        if (!text)
            throw Engine::FormatError("Not a list of texts: " + std::string(json));
        texts.push_back(*text);
    }
    return texts;
}

} // namespace

// These names are part of the saved text, so renaming one would lose touch with lists that are
// already saved. A key first written by SetInt has the ValueType System.Int32.
void PlayerPrefData::Visit(Engine::Archive& archive)
{
    archive.Field("Key", m_key);
    archive.Field("ValueType", m_valueType);
}

void AllKeys::Visit(Engine::Archive& archive)
{
    archive.Require("keys", m_keys);
}

bool PlayerProfile::HasKey(Key key)
{
    return Store().ContainsKey(key, CHUNK);
}

bool PlayerProfile::GetBool(Key key, bool defaultValue)
{
    return Store().GetBool(key, defaultValue, CHUNK);
}

void PlayerProfile::SetBool(Key key, bool value)
{
    Write(key, &KeyValueSave::SetBool, value, BOOL);
}

std::int32_t PlayerProfile::GetInt(Key key, std::int32_t defaultValue)
{
    return Store().GetInt(key, defaultValue, CHUNK);
}

void PlayerProfile::SetInt(Key key, std::int32_t value)
{
    Write(key, &KeyValueSave::SetInt, value, INT);
}

std::int64_t PlayerProfile::GetLong(Key key, std::int64_t defaultValue)
{
    return Store().GetLong(key, defaultValue, CHUNK);
}

void PlayerProfile::SetLong(Key key, std::int64_t value)
{
    Write(key, &KeyValueSave::SetLong, value, LONG);
}

float PlayerProfile::GetFloat(Key key, float defaultValue)
{
    return Store().GetFloat(key, defaultValue, CHUNK);
}

void PlayerProfile::SetFloat(Key key, float value)
{
    Write(key, &KeyValueSave::SetFloat, value, FLOAT);
}

std::string PlayerProfile::GetString(Key key, std::string_view defaultValue)
{
    return Store().GetString(key, defaultValue, CHUNK);
}

void PlayerProfile::SetString(Key key, std::string_view value)
{
    Write(key, &KeyValueSave::SetString, value, STRING);
}

Engine::DateTime PlayerProfile::GetDateTime(Key key, Engine::DateTime defaultValue)
{
    try
    {
        return Store().GetDateTime(key, defaultValue, CHUNK);
    }
    catch (const Core::KVSTypeException&)
    {
        // Parsed before anything is deleted: a text that is no date throws here and stays in the
        // save.
        const Engine::DateTime value = ParseDateTime(GetString(key, ""));
        // A key keeps its type, so the text has to go before the date can take its place. This
        // also drops the old entry from the list, and SetDateTime then enters the key as a date.
        // While the profile is disabled neither call does anything, and the text is parsed again
        // at the next read.
        DeleteKey(key);
        SetDateTime(key, value);
        return value;
    }
}

void PlayerProfile::SetDateTime(Key key, Engine::DateTime value)
{
    Write(key, &KeyValueSave::SetDateTime, value, DATE_TIME);
}

std::vector<std::string> PlayerProfile::GetList(Key key, const std::vector<std::string>& defaultValue)
{
    return ReadItems(key, defaultValue, &KVSList::GetString);
}

void PlayerProfile::SetList(Key key, const std::vector<std::string>& values)
{
    WriteItems(key, values, &KVSList::AddString, STRING_LIST);
}

std::vector<std::int32_t> PlayerProfile::GetIntList(Key key, const std::vector<std::int32_t>& defaultValue)
{
    return ReadItems(key, defaultValue, &KVSList::GetInt);
}

void PlayerProfile::SetIntList(Key key, const std::vector<std::int32_t>& values)
{
    WriteItems(key, values, &KVSList::AddInt, INT_LIST);
}

std::set<std::int32_t> PlayerProfile::GetIntSet(Key key, const std::set<std::int32_t>& defaultValue)
{
    return ReadItems(key, defaultValue, &KVSList::GetInt);
}

void PlayerProfile::SetIntSet(Key key, const std::set<std::int32_t>& values)
{
    WriteItems(key, values, &KVSList::AddInt, INT_SET);
}

std::shared_ptr<Core::KVSDictionary> PlayerProfile::GetDict(Key dictKey)
{
    return Store().GetDictionary(dictKey, true, CHUNK);
}

std::int32_t PlayerProfile::GetDictValue(Key dictKey, std::int32_t key, std::int32_t defaultValue)
{
    // Keys of a dictionary are texts, so the number 7 is found under "7".
    return GetDict(dictKey)->GetInt(std::to_string(key), defaultValue);
}

void PlayerProfile::SetDictValue(Key dictKey, std::int32_t key, std::int32_t value)
{
    GetDict(dictKey)->SetInt(std::to_string(key), value);
}

void PlayerProfile::ClearDictValue(Key dictKey, std::int32_t key)
{
    GetDict(dictKey)->RemoveKey(std::to_string(key));
}

void PlayerProfile::DeleteKey(Key key)
{
    if (!IsEnabled())
        return;
    Store().RemoveKey(key, CHUNK);
    // Called for its effect: it fills the cache, or reloads it when the save holds another list,
    // so that the erasing below works on the right one.
    GetAllSavedKeys();
    std::erase_if(s_state->m_cachedAllKeys->m_keys, [key](const PlayerPrefData& data) { return data.m_key == key; });
    CacheAllKeys();
}

void PlayerProfile::CountProgress()
{
    // Silent while disabled, when typed values aren't written either.
    if (s_state->m_isEnabled)
        s_state->m_onProgress.Raise(s_state->m_isPaid);
}

Engine::Event<bool>& PlayerProfile::OnProgress()
{
    return s_state->m_onProgress;
}

// Remembers the flag as it was, so that scopes can nest: an inner one puts back true, and the
// outermost one puts back false. They have to end in the reverse order of their making.
PlayerProfile::PaidScope::PaidScope() : m_wasPaid(std::exchange(s_state->m_isPaid, true)) {}

PlayerProfile::PaidScope::~PaidScope()
{
    s_state->m_isPaid = m_wasPaid;
}

void PlayerProfile::Save()
{
    if (IsEnabled())
        Store().Save();
}

void PlayerProfile::Flush()
{
    if (Store().HasUnsavedModifications())
        Store().Save();
}

bool PlayerProfile::SaveNow()
{
    Flush();
    Store().WaitUntilSaved();
    // Asked after the wait, because before it the outcome of the write may not be known.
    return !Store().HasWriteFailed();
}

void PlayerProfile::DeleteAll()
{
    if (!IsEnabled())
        return;
    Store().EraseAll(false);
    Store().DeleteFile();
    // An empty list, not none: with none, GetPreferencesKeys would turn to the preferences again.
    s_state->m_cachedAllKeys.emplace();
    // EraseAll took the saved list as well. Writing the empty one makes save and cache agree
    // again.
    CacheAllKeys();
}

// Unlike DeleteAll, this doesn't ask whether the profile is enabled.
void PlayerProfile::DeleteSave()
{
    Engine::Console::Current().Log("Profile deleted.");
    Store().EraseAll(false); // Or the end of this frame would save it again.
    Store().DeleteFile();
    Engine::Preferences::Current().DeleteAll();
    Engine::Application::RequestQuit();
}

bool PlayerProfile::IsEnabled()
{
    return s_state->m_isEnabled;
}

void PlayerProfile::SetIsEnabled(bool enabled)
{
    s_state->m_isEnabled = enabled;
}

const AllKeys& PlayerProfile::GetAllSavedKeys()
{
    const std::optional<AllKeys>& keys = s_state->m_cachedAllKeys;
    const std::string saved = Store().GetString(ALL_KEYS_KEY, "", CHUNK); // Of another profile, perhaps.
    // In a new profile the saved text is empty, so LoadAllKeys writes an empty list and the next
    // call finds a match. The result refers to the cache itself, which writing a new key or
    // deleting one changes, so don't do either while going through it.
    return keys && saved == s_state->m_cachedText ? *keys : LoadAllKeys(saved);
}

// A list that is already cached wins, so this has to come before the first typed write or
// GetAllSavedKeys. What it loads from the preferences becomes the profile's own list at once, and
// migrating one of its keys therefore adds no entry.
const AllKeys& PlayerProfile::GetPreferencesKeys()
{
    const std::optional<AllKeys>& keys = s_state->m_cachedAllKeys;
    return keys ? *keys : LoadAllKeys(Engine::Preferences::Current().GetString(ALL_KEYS_KEY));
}

void PlayerProfile::MigrateData(const PlayerPrefData& data)
{
    if (!IsEnabled())
        return; // The value has nowhere to go yet.
    Engine::Preferences& preferences = Engine::Preferences::Current();
    const auto& [key, type] = data;
    // The type decides how the preference is read. A long was kept as text, and counts as 0 when
    // it can't be parsed; a bool was kept as a number, where 1 is true.
    if (type == INT)
        SetInt(key, preferences.GetInt(key));
    else if (type == STRING)
        SetString(key, preferences.GetString(key));
    else if (type == LONG)
        SetLong(key, Engine::ParseInteger<std::int64_t>(preferences.GetString(key)).value_or(0));
    else if (type == FLOAT)
        SetFloat(key, preferences.GetFloat(key));
    else if (type == BOOL)
        SetBool(key, preferences.GetInt(key) == 1);
    else if (type == STRING_LIST)
    {
        const std::string json = preferences.GetString(key);
        if (json.empty())
            return;
        SetList(key, ParseList(json));
    }
    else
        Core::Log::Warning(LogID::PLAYER_PROFILE, "Unrecognised ValueType: '{0}'", type);
    // Comes last, so that a value whose conversion throws stays in the preferences.
    preferences.DeleteKey(key);
}

} // namespace Game
