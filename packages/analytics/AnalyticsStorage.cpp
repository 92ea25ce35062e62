#include "packages/analytics/AnalyticsStorage.h"

#include "packages/core/keyvaluesave/DefaultSave.h"

namespace Telemetry
{

namespace
{

Core::KeyValueSave& Save()
{
    return Core::DefaultSave::Instance();
}

} // namespace

template<class T>
const T* AnalyticsStorage::FindChange(Key key) const
{
    const auto found = m_changes.find(key);
    return found != m_changes.end() ? &std::get<T>(found->second) : nullptr;
}

std::int32_t AnalyticsStorage::GetInt(Key key) const
{
    const auto* change = FindChange<std::int32_t>(key);
    return change ? *change : Save().GetInt(key, 0);
}

float AnalyticsStorage::GetFloat(Key key) const
{
    const auto* change = FindChange<float>(key);
    return change ? *change : Save().GetFloat(key, 0);
}

std::string AnalyticsStorage::GetString(Key key) const
{
    const auto* change = FindChange<std::string>(key);
    return change ? *change : Save().GetString(key, "");
}

std::int32_t AnalyticsStorage::IncrementInt(Key key, std::int32_t value)
{
    const std::int32_t sum = GetInt(key) + value;
    Set(key, sum);
    return sum;
}

float AnalyticsStorage::IncrementFloat(Key key, float value)
{
    const float sum = GetFloat(key) + value;
    Set(key, sum);
    return sum;
}

void AnalyticsStorage::Flush()
{
    for (const auto& [key, value] : m_changes)
    {
        if (const auto* number = std::get_if<std::int32_t>(&value))
            Save().SetInt(key, *number);
        else if (const auto* amount = std::get_if<float>(&value))
            Save().SetFloat(key, *amount);
        else
            Save().SetString(key, std::get<std::string>(value));
    }
    m_changes.clear();
}

} // namespace Telemetry
