#pragma once

#include <optional>
#include <string>

namespace Game
{

// What the player allows the game to tell others.
struct Consent
{
    std::optional<bool> m_setting = {}; // None as long as nobody has asked.
    std::string m_advertisingId = {};
    std::string m_analyticsUserStatus = {};
};

} // namespace Game
