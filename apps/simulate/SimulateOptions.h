#pragma once

#include "apps/simulate/aiming/AimingPlayer.h"
#include "game/player/CourseManager.h"
#include "game/rooms/RoomServers.h"
#include "game/utils/Enumerations.h"

#include <chrono>
#include <optional>
#include <span>
#include <string>

// One of the balancing settings, with values in place of the shipped one.
struct TriedSetting
{
    std::string m_name;
    std::vector<std::string> m_values;
};

// What the command line asks for. Matches that are counted take the skills and the settings' values in turn; a match
// plays by the first of each.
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
    std::optional<Game::LevelOverrideData> m_course{}; // All levels, without it.
    Realtime::RoomServers m_servers{};                 // Empty for one inside the process.
    bool m_isFast = false;
    std::string m_hashFile{};
    std::string m_dataFolder{};    // Empty for profiles that nobody keeps.
    std::vector<Skill> m_skills{}; // Of all players; none to play from recordings.
    std::vector<TriedSetting> m_settings{};
    int m_matches = 0; // 0 for one that is told.
    bool m_wantsHelp = false;

    // None when they make no sense; the reason stands in the error.
    static std::optional<SimulateOptions> Read(std::span<const char* const> arguments, std::string& error);
    static const char* const Help;
};
