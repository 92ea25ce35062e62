#pragma once

#include "packages/core/keyvaluesave/KVSValue.h"

#include <list>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Core
{

// Typed values under text keys, in the order in which the keys came.
//
// Reading an absent key gives the default. A key keeps its kind until it is removed: reading or setting it as another
// kind is a KVSTypeException and changes nothing. Only SetDictionary and SetList replace whatever is there.
class KVSDictionary
{
public:
    struct Entry
    {
        std::string m_key;
        KVSValue m_value;
    };

    KVSDictionary() = default;
    KVSDictionary(KVSDictionary&&) = default;
    KVSDictionary& operator=(KVSDictionary&&) = default;

    std::vector<std::string> Keys() const;
    bool ContainsKey(std::string_view key) const { return m_index.contains(key); }
    void RemoveKey(std::string_view key);
    void Clear();

    bool GetBool(std::string_view key, bool defaultValue) const { return GetValue(key, defaultValue); }
    void SetBool(std::string_view key, bool value) { SetValue(key, value); }
    std::uint8_t GetByte(std::string_view key, std::uint8_t defaultValue) const { return GetValue(key, defaultValue); }
    void SetByte(std::string_view key, std::uint8_t value) { SetValue(key, value); }
    std::int16_t GetShort(std::string_view key, std::int16_t defaultValue) const { return GetValue(key, defaultValue); }
    void SetShort(std::string_view key, std::int16_t value) { SetValue(key, value); }
    std::uint16_t GetUShort(std::string_view key, std::uint16_t defaultValue) const
    {
        return GetValue(key, defaultValue);
    }
    void SetUShort(std::string_view key, std::uint16_t value) { SetValue(key, value); }
    std::int32_t GetInt(std::string_view key, std::int32_t defaultValue) const { return GetValue(key, defaultValue); }
    void SetInt(std::string_view key, std::int32_t value) { SetValue(key, value); }
    std::uint32_t GetUInt(std::string_view key, std::uint32_t defaultValue) const
    {
        return GetValue(key, defaultValue);
    }
    void SetUInt(std::string_view key, std::uint32_t value) { SetValue(key, value); }
    std::int64_t GetLong(std::string_view key, std::int64_t defaultValue) const { return GetValue(key, defaultValue); }
    void SetLong(std::string_view key, std::int64_t value) { SetValue(key, value); }
    std::uint64_t GetULong(std::string_view key, std::uint64_t defaultValue) const
    {
        return GetValue(key, defaultValue);
    }
    void SetULong(std::string_view key, std::uint64_t value) { SetValue(key, value); }
    float GetFloat(std::string_view key, float defaultValue) const { return GetValue(key, defaultValue); }
    void SetFloat(std::string_view key, float value) { SetValue(key, value); }
    double GetDouble(std::string_view key, double defaultValue) const { return GetValue(key, defaultValue); }
    void SetDouble(std::string_view key, double value) { SetValue(key, value); }
    Decimal GetDecimal(std::string_view key, Decimal defaultValue) const { return GetValue(key, defaultValue); }
    void SetDecimal(std::string_view key, Decimal value) { SetValue(key, std::move(value)); }

    // A text may be stored as null, which reads as empty; with std::nullopt for a default it reads as null.
    std::string GetString(std::string_view key, std::string_view defaultValue) const;
    std::optional<std::string> GetString(std::string_view key, std::nullopt_t) const;
    void SetString(std::string_view key, std::optional<std::string_view> value);

    // Only UTC times are stored; another one is reported and leaves what was there, or the zero time.
    Engine::DateTime GetDateTime(std::string_view key, Engine::DateTime defaultValue) const
    {
        return GetValue(key, defaultValue);
    }
    void SetDateTime(std::string_view key, Engine::DateTime value) { SetValue(key, value); }

    // The stored object itself: changes to it are changes of the save. Null when it is absent and not to be created,
    // but never to be stored.
    std::shared_ptr<KVSDictionary> GetDictionary(std::string_view key, bool createIfDoesntExist);
    std::shared_ptr<KVSDictionary> SetDictionary(std::string_view key, std::shared_ptr<KVSDictionary> dictionary);
    std::shared_ptr<KVSList> GetList(std::string_view key, bool createIfDoesntExist);
    std::shared_ptr<KVSList> SetList(std::string_view key, std::shared_ptr<KVSList> list);

    // Replaces whatever is there.
    KVSValue& Put(std::string_view key, KVSValue value);
    const std::list<Entry>& Values() const { return m_values; }

    // Whether anything changed here or further down since the mark was last cleared.
    bool IsModified() const;
    void SetIsModified(bool modified);

private:
    // Null for a key that is absent or holds nothing that this version knows.
    KVSValue* Find(std::string_view key) const;

    template<class T>
    T GetValue(std::string_view key, const T& defaultValue) const
    {
        const KVSValue* value = Find(key);
        return value ? Expect<T>(*value) : defaultValue;
    }
    template<class T>
    void SetValue(std::string_view key, T value)
    {
        KVSValue* stored = Find(key);
        if (Update(Expect<T>(stored ? *stored : Put(key, T())), std::move(value)))
            m_hasModifications = true;
    }
    template<class T>
    std::shared_ptr<T> GetObject(std::string_view key, bool createIfDoesntExist);

    std::list<Entry> m_values;
    std::unordered_map<std::string_view, std::list<Entry>::iterator> m_index; // By the entries' own keys.
    bool m_hasModifications = false;
};

} // namespace Core
