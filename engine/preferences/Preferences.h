#pragma once

#include "engine/json/JsonValue.h"

#include <filesystem>
#include <map>

namespace Engine
{

// A few small values that outlive the application: numbers and texts by key. Each change is on the disk when the call
// returns, and the file is the old or the new one, whole, at any time. A text asked for as a number counts as none, and
// the other way round.
//
// When the disk can't take a change, since it is full, say, the change counts all the same, and gets there with the
// next one or by Flush.
class Preferences
{
public:
    // Reads "preferences.json" in the device's persistent folder; without such a folder nothing is kept.
    Preferences();
    static Preferences& Current();

    int GetInt(std::string_view key, int defaultValue = 0) const { return m_values.Get(key, defaultValue); }
    float GetFloat(std::string_view key, float defaultValue = 0) const { return m_values.Get(key, defaultValue); }
    double GetDouble(std::string_view key, double defaultValue = 0) const { return m_values.Get(key, defaultValue); }
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const
    {
        return m_values.Get(key, std::string(defaultValue));
    }

    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetDouble(std::string_view key, double value) { Set(key, value); }
    void SetString(std::string_view key, std::string_view value);
    // Each of these reaches the disk as a whole.
    void SetStrings(const std::map<std::string, std::string, std::less<>>& values);
    void SetInts(const std::map<std::string, int, std::less<>>& values);

    bool HasKey(std::string_view key) const { return m_values.ContainsKey(key); }
    void DeleteKey(std::string_view key);
    void DeleteAll();

    bool HasWriteFailed() const { return m_hasFailed; } // The last one.
    // Nothing when all is on the disk.
    void Flush();

private:
    void Set(std::string_view key, JsonValue value);
    void Read();
    void Write();

    std::filesystem::path m_file;
    JsonDictionary m_values;
    bool m_hasFailed = false;
};

} // namespace Engine
