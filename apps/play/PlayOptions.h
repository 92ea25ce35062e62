#pragma once

#include "engine/device/Device.h"
#include "game/match/GameState.h"
#include "game/rooms/RoomServers.h"

#include <optional>
#include <span>
#include <string>

// What the command line asks for.
struct PlayOptions
{
    // None when they make no sense; the reason stands in the error.
    static std::optional<PlayOptions> Read(std::span<const char* const> arguments, std::string& error);
    static const char* const Help;

    bool m_isOffscreen = false;
    int m_width = 540;
    int m_height = 1170;
    bool m_hasNotch = false;
    Engine::SystemLanguage m_language = Engine::SystemLanguage::English;
    std::string m_country = "US";
    std::string m_accountFolder{}; // The phone's own, when it is empty.
    std::string m_script{};        // A file; empty for none.
    bool m_isFast = false;
    bool m_hasLog = false;
    std::string m_dataFolder{}; // Empty for a profile that nobody keeps.
    std::string m_name;
    std::uint32_t m_seed = 0;                          // Another match each time, when it is 0.
    Realtime::RoomServers m_servers{};                 // Empty for one inside the process.
    std::string m_backEnd{};                           // Its deployment's file; empty for one inside the process.
    std::optional<Game::LevelOverrideData> m_course{}; // Any, without it.
    bool m_hasCheats = false;
    bool m_hasPlaceholderAdverts = false; // In place of the phone's network.
    bool m_isReturning = false;           // Through the guided matches already.
    std::string m_link{};                 // That has opened the game.
    bool m_wantsHelp = false;
};
