#pragma once

#include "engine/json/JsonValue.h"

namespace Game
{

// What every row of a balancing table begins with: the application's version from which on it applies, and the name of
// the test group that it was made for.
struct BalancingRow
{
    static constexpr std::string_view MIN_CLIENT_VERSION_KEY = "min_client_version";
    static constexpr std::string_view AB_VERSION_KEY = "version";

    std::string m_minClientVersion = "1.0.0";
    std::string m_abVersion = "default";

    // The version may also be a number: 1002003 for 1.2.3.
    void LoadVersion(const Engine::JsonDictionary& data);
    void SaveVersion(Engine::JsonDictionary& data) const;

    static bool IsVersionKey(std::string_view key) { return key == MIN_CLIENT_VERSION_KEY || key == AB_VERSION_KEY; }
};

} // namespace Game
