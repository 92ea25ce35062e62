#pragma once

#include <optional>
#include <string>

namespace Game
{

// What the player allows the game to tell others. An answer that nobody has given yet is none.
struct Consent
{
    std::optional<bool> m_setting = {}; // Of the game's own question.
    std::optional<bool> m_dataUsage = {};
    std::optional<bool> m_personalisedAds = {};
    std::string m_advertisingId = {}; // "null" where it is to be kept from others.
    std::string m_analyticsUserStatus = {};
    bool m_isGdpr = false;        // Whether the law asks for consent.
    bool m_isApprovedCMP = false; // Whether the phone's form has asked.
};

} // namespace Game
