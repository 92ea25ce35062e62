#pragma once

#include "engine/device/Device.h"
#include "game/economy/NoEconomyServices.h"
#include "game/followers/IMatchStage.h"
#include "game/liveservices/LiveServices.h"
#include "game/online/NoOnlineServices.h"
#include "game/rooms/RoomServers.h"
#include "game/utils/LocalPlayer.h"
#include "packages/orvane/deployment/Deployment.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

namespace Game
{

// The phone or program that the game runs on, and who plays there. All that it refers to has to outlive the game.
struct RiroPlatform
{
    PlayerId m_userId = {}; // Without a back-end. At least 8: the numbers below are the bots'.
    std::string m_alias = {};
    std::optional<Orvane::Deployment> m_backEnd = {};        // Then the player signs in there.
    Realtime::RoomServers m_roomServers = {};                // One, when it is left to the connector.
    std::shared_ptr<const Engine::ClockSource> m_clock = {}; // The machine's, when there is none.
    std::shared_ptr<Engine::AudioDevice> m_audio = {};       // Silence, when there is none.
    std::shared_ptr<const Engine::FontSource> m_fonts = {};  // Boxes for letters, when there is none.
    std::filesystem::path m_dataFolder = {};                 // Of the profile, which is forgotten without one.
    Engine::SystemLanguage m_language = Engine::SystemLanguage::English;
    std::string m_country = "US";   // It decides on the kind of a language, on prices and laws.
    std::uint64_t m_randomSeed = 0; // Another one each time, when it is 0.
    bool m_isReturning = false;     // Through the guided matches, even without a profile.
    bool m_hasLog = false;          // Prints all that the game notes, not only errors.

    IMatchStage* m_stage = nullptr; // Where matches are seen, if anywhere.
    IConnectionScreens& m_connectionScreens =
        Absent<NoConnectionScreens>();      // Where the player hears of the connection.
    IPopups& m_popups = Absent<NoPopups>(); // Where the player sees what they get.

    LiveServices m_live = {};
};

} // namespace Game
