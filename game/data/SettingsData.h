#pragma once

#include "engine/json/JsonValue.h"

namespace Game
{

// The single values that tune the game, in their stored form: one flat object with those of all categories. A category
// names each of its values once, for reading and writing:
//
//     void ObstaclesSettings::ProcessData(SettingsData& data)
//     {
//         data.Value("bumper_max_bounces", m_bumperMaxBounces);
//         ...
//     }
//
// What is missing, or of another kind, keeps its value. Flags are stored as 1 and 0, and lists as texts: "10/8/6".
class SettingsData
{
public:
    static SettingsData Reading(const Engine::JsonDictionary& data) { return SettingsData(&data, nullptr); }
    static SettingsData Writing(Engine::JsonDictionary& data) { return SettingsData(nullptr, &data); }

    void Value(std::string_view key, std::int32_t& value) { Number(key, value); }
    void Value(std::string_view key, float& value) { Number(key, value); }
    void Value(std::string_view key, bool& value);
    void Value(std::string_view key, std::string& value);
    void Value(std::string_view key, std::vector<std::int32_t>& value);

    // A list for each of the keys with 1, 2 and so on in place of {0}, up to the first that is missing.
    void Values(std::string_view keyFormat, std::vector<std::vector<std::int32_t>>& values, std::int32_t most);

private:
    SettingsData(const Engine::JsonDictionary* read, Engine::JsonDictionary* written) : m_read(read), m_written(written)
    {
    }

    template<class T>
    void Number(std::string_view key, T& value)
    {
        if (m_written)
            (*m_written)[std::string(key)] = value;
        else
            value = m_read->Get(key, value);
    }

    // One of them, by the direction.
    const Engine::JsonDictionary* m_read;
    Engine::JsonDictionary* m_written;
};

} // namespace Game
