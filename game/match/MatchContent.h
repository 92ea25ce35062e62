#pragma once

#include "game/data/GameModeSettings.h"
#include "game/data/PlaySettings.h"
#include "game/data/ProgressionTables.h"
#include "game/match/GameState.h"
#include "game/world/Level.h"

namespace Game
{

class BalancingManager;
class Match;

// The design data that a match is simulated by. All its peers need the same.
struct MatchContent
{
    // With every level that matches choose from.
    static MatchContent Load(const BalancingManager& balancing);

    // Null for a node that doesn't exist.
    const Level* FindLevel(std::string_view id, int node) const;

    std::vector<Level> m_levels; // By node, in the order of the course.
    std::vector<std::string> m_environments;
    std::vector<std::string> m_botNames;
    PlayerLevelBalancingData m_playerLevels;

    BallSettings m_ball;
    BoostSettings m_boosts;
    ObstaclesSettings m_obstacles;
    TerrainObstaclesSettings m_terrain;
    CourseSettings m_course;
    MiscSettings m_misc;

    // Where a match of the tests leads to: who changes how matches go gives it the number that the tests then ask for,
    // and phones of before play on among themselves.
    static constexpr std::uint64_t SimulationFingerprint = 0x98496E14E329407D;

    // Peers with equal ones have the same of all this, the same settings for every mode, and code that makes the same
    // of it.
    std::uint64_t m_hash = 0;
};

// What depends on the game's mode. The answers must depend on nothing but the state, so that all peers give the same.
class IGameModeRules
{
public:
    virtual ~IGameModeRules() = default;
    virtual const GameModeTimingsSettings& GetTimingSettings(const GameState& state) const = 0;
    virtual const GameModeBotSettings& GetBotSettings(const GameState& state) const = 0;
    virtual int LevelsToPlay(const GameState& state) const = 0; // -1 for a match without end.
    virtual int GetPointsEarned(const GameState& state, int placement) const = 0;
};

// Plays for the bots. What a bot does in a frame of play must depend on nothing but the match and the frame.
class IBotInputs
{
public:
    virtual ~IBotInputs() = default;
    virtual PlayerInput GetBotInputAtFrame(const Match& match, int slot, Frame frame) = 0;
};

} // namespace Game
