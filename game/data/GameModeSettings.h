#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// How long the parts of a match last, in whole seconds. Every game mode has such timings.
struct GameModeTimingsSettings
{
    std::int32_t m_levelEndPeriodAfterGoal = 0; // The most that a level goes on after its first goal.
    std::int32_t m_nextLevelWaitPeriod = 0;     // The results between two levels.
    std::int32_t m_levelResultsTime = 0;        // How long they are shown of that.
    std::int32_t m_waitForPlayersTime = 0;      // Until a level begins without those who still load it.
    std::int32_t m_levelDuration = 0;
    std::int32_t m_lobbyPlayerJoinTime = 0;
    std::int32_t m_lobbyBotFillTime = 0; // After that time, for bots to fill the lobby.
    std::int32_t m_finalResultsMaxWaitTime = 300;

protected:
    // The times in a level, whose keys begin with the mode's name.
    void ProcessLevelTimes(Engine::Archive& archive, std::string_view prefix);
    void ProcessLobbyTimes(Engine::Archive& archive, std::string_view prefix);
};

// When bots come and go. Every game mode has such rules.
struct GameModeBotSettings
{
    std::string m_botVersion;                  // Which recordings they play.
    std::int32_t m_initialBotCount = 0;        // Players that bots complete the lobby to.
    std::int32_t m_minRealPlayerThreshold = 0; // Later, bots always come below this number of players,
    std::int32_t m_maxRealPlayerThreshold = 0; // never from this one on,
    std::int32_t m_maxBotsAddedPerRound = 0;   // and so many a round between the two.
    std::int32_t m_botLifetimeInRounds = -1;   // -1: they stay.
    bool m_replaceLeavingPlayersWithBots = false;
};

// The endless mode, and the order of levels in every mode.
struct CourseSettings : GameModeTimingsSettings
{
    std::int32_t m_levelCountdownPeriod = 0;
    std::int32_t m_levelDropInPeriod = 0;
    std::int32_t m_levelTimeIsAlmostUp = 0;        // Seconds before the end, when the timer shows it,
    std::int32_t m_levelTimeIsAlmostUpWarning = 0; // and when the warning plays.
    std::int32_t m_levelsPerCourse = 0;            // Before the scenery changes.

    void Visit(Engine::Archive& archive);
};

// The bots of the endless mode, and how all bots play.
struct BotBalancingSettings : GameModeBotSettings
{
    BotBalancingSettings();

    float m_botDelayStartOfRound = 0;  // Seconds before they begin.
    float m_botTimeMultiplier = 1.25F; // How much slower they play than their recordings, on average.
    float m_botDelayNUF = 0;           // The same for new players.
    float m_botTimeMultiplierNUF = 1.5F;

    void Visit(Engine::Archive& archive);
};

struct BestOfGameModeSettings : GameModeTimingsSettings, GameModeBotSettings
{
    BestOfGameModeSettings() { m_initialBotCount = 6; }

    std::int32_t m_levelsToPlay = 0;
    // By place. Levels and places past the end count like the last.
    std::vector<std::vector<std::int32_t>> m_pointsPerPlaceByLevel;
    std::vector<std::int32_t> m_finalXPBonus;

    // For a place, from 1, in a level, from 0.
    std::int32_t GetPointsEarned(std::int32_t levelIndex, std::int32_t placement) const;
    // For a place in the end, from 1.
    std::int32_t GetXPEarned(std::int32_t placement) const;

    void Visit(Engine::Archive& archive);
};

// The same match among friends, who wait for each other and play without bots.
struct FriendsBestOfGameModeSettings : GameModeTimingsSettings, GameModeBotSettings
{
    FriendsBestOfGameModeSettings() { m_lobbyPlayerJoinTime = 300; }

    std::int32_t m_minPlayersToEarnRewards = 0;

    void Visit(Engine::Archive& archive);
};

// A new player's guided matches: the first is played alone, the second is a best-of match.
struct NUFGameModeSettings : GameModeTimingsSettings, GameModeBotSettings
{
    enum class NUFPart : int
    {
        PartA = 0,
        PartB = 1
    };

    explicit NUFGameModeSettings(const BestOfGameModeSettings& bestOf);

    // The part of the flow, where all but 0 are the second match, and the number of levels played in it.
    void SetState(std::int32_t part, std::int32_t level);

    NUFPart m_currentPart = NUFPart::PartA;
    std::int32_t m_currentLevel = 0;

private:
    GameModeTimingsSettings m_bestOfTimings;
};

} // namespace Game
