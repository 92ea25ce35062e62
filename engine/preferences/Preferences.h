#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace Engine
{

// A few small values that outlive the application: whole numbers, numbers and texts by key. Each change is on the disk
// when the call returns, and the file is the old or the new one, whole, at any time. A value of another kind under the
// key counts as none.
class Preferences
{
public:
    // Reads "preferences.json" in the device's persistent folder; without such a folder nothing is kept.
    Preferences();
    static Preferences& Current();

    int GetInt(std::string_view key, int defaultValue = 0) const { return Get<int>(key).value_or(defaultValue); }
    float GetFloat(std::string_view key, float defaultValue = 0) const
    {
        return Get<float>(key).value_or(defaultValue);
    }
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const
    {
        return Get<std::string>(key).value_or(std::string(defaultValue));
    }

    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetString(std::string_view key, std::string value) { Set(key, std::move(value)); }

    bool HasKey(std::string_view key) const { return m_values.contains(key); }
    void DeleteKey(std::string_view key);
    void DeleteAll();

private:
    using Value = std::variant<int, float, std::string>;

    template<class T>
    std::optional<T> Get(std::string_view key) const
    {
        const auto found = m_values.find(key);
        const T* value = found == m_values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? std::optional<T>(*value) : std::nullopt;
    }
    void Set(std::string_view key, Value value);
    void Read();
    void Write() const;

    std::filesystem::path m_file;
    std::map<std::string, Value, std::less<>> m_values;
};

} // namespace Engine
