/*
 * Keeps the entries in a list, which holds their order, and finds them through a hash index whose
 * keys are views of the entries' own texts. Every insertion and removal must therefore update
 * both. Typed setters change a stored value in place, while Put replaces it whole. A nested
 * dictionary or list is shared with the caller and carries its own modified mark.
 */
#include "packages/core/keyvaluesave/KVSDictionary.h"

#include "packages/core/keyvaluesave/KVSList.h"

#include <algorithm>
#include <stdexcept>

namespace Core
{

std::vector<std::string> KVSDictionary::Keys() const
{
    std::vector<std::string> keys;
    keys.reserve(m_values.size());
    for (const Entry& entry : m_values)
        keys.push_back(entry.m_key);
    return keys;
}

void KVSDictionary::RemoveKey(std::string_view key)
{
    const auto found = m_index.find(key);
    if (found == m_index.end())
        return;
    const auto entry = found->second;
    // The index goes first, because its key is a view of the text that the entry owns.
    m_index.erase(found);
    m_values.erase(entry);
    m_hasModifications = true;
}

void KVSDictionary::Clear()
{
    // Clearing an empty dictionary is no change, but an earlier mark must stay.
    m_hasModifications |= !m_values.empty();
    m_index.clear();
    m_values.clear();
}

std::string KVSDictionary::GetString(std::string_view key, std::string_view defaultValue) const
{
    // The default is only for an absent key. With the default "x", a stored null still reads as
    // "".
    return GetValue(key, std::optional<std::string>(defaultValue)).value_or("");
}

std::optional<std::string> KVSDictionary::GetString(std::string_view key, std::nullopt_t) const
{
    return GetValue(key, std::optional<std::string>());
}

void KVSDictionary::SetString(std::string_view key, std::optional<std::string_view> value)
{
    SetValue(key, std::optional<std::string>(value));
}

std::shared_ptr<KVSDictionary> KVSDictionary::GetDictionary(std::string_view key, bool createIfDoesntExist)
{
    return GetObject<KVSDictionary>(key, createIfDoesntExist);
}

std::shared_ptr<KVSDictionary>
KVSDictionary::SetDictionary(std::string_view key, std::shared_ptr<KVSDictionary> dictionary)
{
    if (!dictionary)
        throw std::invalid_argument("A save holds no null dictionary");
    Put(key, dictionary);
    return dictionary;
}

std::shared_ptr<KVSList> KVSDictionary::GetList(std::string_view key, bool createIfDoesntExist)
{
    return GetObject<KVSList>(key, createIfDoesntExist);
}

std::shared_ptr<KVSList> KVSDictionary::SetList(std::string_view key, std::shared_ptr<KVSList> list)
{
    if (!list)
        throw std::invalid_argument("A save holds no null list");
    Put(key, list);
    return list;
}

KVSValue& KVSDictionary::Put(std::string_view key, KVSValue value)
{
    m_hasModifications = true;
    // An existing key keeps its entry, and with it its place in the order and the text that the
    // index refers to.
    if (const auto found = m_index.find(key); found != m_index.end())
        return found->second->m_value = std::move(value);
    const auto entry = m_values.insert(m_values.end(), {std::string(key), std::move(value)});
    // The view must be of the entry's key, not of the argument, which may be gone after the call.
    // List entries never move, so the view and the iterator hold until the entry is erased.
    m_index.emplace(entry->m_key, entry);
    return entry->m_value;
}

bool KVSDictionary::IsModified() const
{
    // Nested objects don't know their parent, so a change made through a shared pointer is found
    // only by asking the values.
    return m_hasModifications || std::ranges::any_of(m_values, &Core::IsModified, &Entry::m_value);
}

void KVSDictionary::SetIsModified(bool modified)
{
    m_hasModifications = modified;
    for (const Entry& entry : m_values)
        Core::SetIsModified(entry.m_value, modified);
}

KVSValue* KVSDictionary::Find(std::string_view key) const
{
    // An entry without a value reads as absent, although ContainsKey and Keys still report it.
    const auto found = m_index.find(key);
    if (found == m_index.end() || std::holds_alternative<std::monostate>(found->second->m_value))
        return nullptr;
    return &found->second->m_value;
}

template<class T>
std::shared_ptr<T> KVSDictionary::GetObject(std::string_view key, bool createIfDoesntExist)
{
    std::shared_ptr<T> object = GetValue(key, std::shared_ptr<T>());
    if (!object && createIfDoesntExist)
    {
        object = std::make_shared<T>();
        // Creating the object marks this dictionary as modified, even if the caller then leaves
        // the new object empty.
        Put(key, object);
    }
    return object;
}

} // namespace Core
