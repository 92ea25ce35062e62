#include "packages/analytics/AnalyticsStorage.h"

#include "engine/preferences/Preferences.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

namespace Telemetry
{

namespace
{

using Key = AnalyticsStorage::Key;
using Value = AnalyticsStorage::Value;

// Both stores have the same operations.

template<class Store>
Value Read(Store& store, Key key, const Value& defaultValue)
{
    if (const auto* number = std::get_if<std::int32_t>(&defaultValue))
        return store.GetInt(key, *number);
    if (const auto* amount = std::get_if<float>(&defaultValue))
        return store.GetFloat(key, *amount);
    if (const auto* exact = std::get_if<double>(&defaultValue))
        return store.GetDouble(key, *exact);
    return store.GetString(key, std::get<std::string>(defaultValue));
}

template<class Store>
void Write(Store& store, Key key, const Value& value)
{
    if (const auto* number = std::get_if<std::int32_t>(&value))
        store.SetInt(key, *number);
    else if (const auto* amount = std::get_if<float>(&value))
        store.SetFloat(key, *amount);
    else if (const auto* exact = std::get_if<double>(&value))
        store.SetDouble(key, *exact);
    else
        store.SetString(key, std::get<std::string>(value));
}

} // namespace

AnalyticsStorage::Value AnalyticsStorage::Find(Key key, const Value& defaultValue) const
{
    if (const auto change = m_changes.find(key); change != m_changes.end())
        return change->second;
    return m_store == Store::Save ? Read(Core::DefaultSave::Instance(), key, defaultValue)
                                  : Read(Engine::Preferences::Current(), key, defaultValue);
}

void AnalyticsStorage::Flush()
{
    for (const auto& [key, value] : m_changes)
        m_store == Store::Save ? Write(Core::DefaultSave::Instance(), key, value)
                               : Write(Engine::Preferences::Current(), key, value);
    m_changes.clear();
}

} // namespace Telemetry
