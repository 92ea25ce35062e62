#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>

namespace Telemetry
{

// What analytics count over a player's life. Changes wait here until there is a quiet moment for Flush, so that
// counting never writes anything while somebody plays.
class AnalyticsStorage
{
public:
    using Key = std::string_view;
    using Value = std::variant<std::int32_t, float, double, std::string>;

    enum class Store
    {
        Save,       // The application's, which belongs to whoever plays.
        Preferences // Of the phone.
    };
    explicit AnalyticsStorage(Store store = Store::Save) : m_store(store) {}

    std::int32_t GetInt(Key key) const { return Get<std::int32_t>(key); }
    float GetFloat(Key key) const { return Get<float>(key); }
    double GetDouble(Key key) const { return Get<double>(key); }
    std::string GetString(Key key) const { return Get<std::string>(key); }

    void SetInt(Key key, std::int32_t value) { Set(key, value); }
    void SetFloat(Key key, float value) { Set(key, value); }
    void SetDouble(Key key, double value) { Set(key, value); }
    void SetString(Key key, std::string value) { Set(key, std::move(value)); }

    // The new value.
    std::int32_t IncrementInt(Key key, std::int32_t value) { return Increment(key, value); }
    float IncrementFloat(Key key, float value) { return Increment(key, value); }
    double IncrementDouble(Key key, double value) { return Increment(key, value); }

    // Into the store. The save is written with whatever else has changed there.
    void Flush();
    // Those that wait.
    void DropChanges() { m_changes.clear(); }

private:
    Value Find(Key key, const Value& defaultValue) const;
    template<class T>
    T Get(Key key) const
    {
        return std::get<T>(Find(key, T()));
    }
    void Set(Key key, Value value) { m_changes.insert_or_assign(std::string(key), std::move(value)); }
    template<class T>
    T Increment(Key key, T value)
    {
        const T sum = Get<T>(key) + value;
        Set(key, sum);
        return sum;
    }

    Store m_store;
    std::map<std::string, Value, std::less<>> m_changes;
};

} // namespace Telemetry
