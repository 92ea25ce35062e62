#pragma once

#include "apps/simulate/AimingPlayer.h"
#include "game/utils/Enumerations.h"

#include <chrono>
#include <optional>
#include <span>
#include <string>

// What the command line asks for.
struct SimulateOptions
{
    static constexpr int MaxPlayers = 8;

    int m_players = 2;
    Game::GameMode m_mode = Game::GameMode::BestOf;
    int m_levels = 0; // 0 for as many as the mode has.
    std::uint32_t m_seed = 1;
    std::chrono::milliseconds m_delay{};
    std::chrono::milliseconds m_jitter{};
    bool m_hasTrouble = false;
    std::string m_server{}; // "host:port"; empty for one inside the process.
    bool m_isFast = false;
    std::string m_hashFile{};
    std::string m_dataFolder{};     // Empty for profiles that nobody keeps.
    std::optional<Skill> m_skill{}; // Of the first player; none to play from recordings.
    int m_matches = 0;              // 0 for one that is told.
    bool m_wantsHelp = false;

    // None when they make no sense; the reason stands in the error.
    static std::optional<SimulateOptions> Read(std::span<const char* const> arguments, std::string& error);
    static const char* const Help;
};
