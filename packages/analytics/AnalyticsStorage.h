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

    std::int32_t GetInt(Key key) const;
    float GetFloat(Key key) const;
    std::string GetString(Key key) const;

    void SetInt(Key key, std::int32_t value) { Set(key, value); }
    void SetString(Key key, std::string value) { Set(key, std::move(value)); }
    // The new value.
    std::int32_t IncrementInt(Key key, std::int32_t value);
    float IncrementFloat(Key key, float value);

    // Into the application's save, which is written with whatever else has changed there.
    void Flush();
    // Those that wait.
    void DropChanges() { m_changes.clear(); }

private:
    using Value = std::variant<std::int32_t, float, std::string>;

    void Set(Key key, Value value) { m_changes.insert_or_assign(std::string(key), std::move(value)); }
    template<class T>
    const T* FindChange(Key key) const;

    std::map<std::string, Value, std::less<>> m_changes;
};

} // namespace Telemetry
