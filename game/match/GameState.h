#pragma once

#include "game/match/GamePhase.h"
#include "game/match/PlayerState.h"
#include "game/utils/MatchRandom.h"

namespace Game
{

// One level of a fixed course. Without a level, or with one that doesn't exist, any may come.
struct LevelOverrideData
{
    std::string m_environment;
    std::string m_level;
    std::int32_t m_node = -1;

    bool operator==(const LevelOverrideData&) const = default;

    // For all forms in which a level is written or read.
    template<class Level, class Archive>
    static void ForEachField(Level& level, Archive&& archive)
    {
        archive("Environment", level.m_environment);
        archive("Level", level.m_level);
        archive("Node", level.m_node);
    }
};

// Everything about a match but its balls. All of it is saved with each frame: what decides about the match stands here,
// or follows from this alone.
struct GameState
{
    explicit GameState(int maxPlayerSlots) : m_players(maxPlayerSlots) {}

    bool InterstitialOffCooldown() const { return m_interstitialCounter == 0; }

    GamePhase m_phase = GamePhase::Undefined;
    MatchRandom m_random{0};
    GameMode m_mode = GameMode::Endless;
    int m_totalCompletedLevels = 0;
    int m_interstitialCounter = 0; // Levels until an advert may show.

    // Places in the course's order, see CourseOrder.h.
    int m_currentLevel = 0;
    int m_currentEnvironment = 0;
    int m_currentNode = 0;
    std::uint32_t m_levelShuffleSeed = 0;
    std::uint32_t m_environmentShuffleSeed = 0;
    std::uint32_t m_botNameShuffleSeed = 0;

    SubFrame m_nextPhaseAtFrame;
    SubFrame m_currentPhaseStartFrame;
    Frame m_roundStartFrame;
    SubFrame m_roundStartSubFrame;
    SubFrame m_toyStartSubFrame;

    int m_botNameIndex = 0;
    int m_botsAddedThisRound = 0;
    BotMode m_currentBotMode = BotMode::Normal;
    PlayerCollection m_players;

    // A new list counts from the next level on.
    bool m_overridesChanged = false;
    bool m_overrideClearOnComplete = true;
    std::vector<LevelOverrideData> m_overrideDataList;

    // What is being played, whatever becomes of the course meanwhile.
    std::string m_currentLevelName;
    std::string m_currentEnvironmentName;

    int m_nufPart = 0; // How far the new player who started the match was in their first matches.
};

} // namespace Game
