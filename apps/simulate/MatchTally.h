#pragma once

#include "apps/simulate/aiming/Routes.h"
#include "game/match/Match.h"

#include <map>

// What players would hold against matches, counted over any number of them: a place behind bots, a long wait in the
// hole, a start that seldom wins, bots that stand about or do the same again in vain.
class MatchTally
{
public:
    // Within the first player's application: after each of its frames, and once the last goals of a match are final.
    void Update(const Game::Match& match);
    void EndMatch(const Game::Match& match);

    static void PrintPlayersHead();
    void PrintPlayer(std::string_view title) const;
    void PrintStarts() const;
    void PrintBots() const;

private:
    static constexpr std::size_t Players = 8;

    // A ball's way through a level.
    struct Way
    {
        int m_strokes = 0;
        float m_length = 0;     // From where the last shot began to the hole.
        int m_vainShots = 0;    // Running.
        bool m_isStuck = false; // After many of them.
        bool m_isIdle = false;  // It lay ready for long, and nobody shot.

        bool m_isInWater = false;
        int m_strokeIntoWater = -1; // The last one.
        Engine::Vector3 m_shotIntoWater{};
        bool m_hasRepeated = false; // It went there again by the same shot.
    };

    // What came of a level.
    struct Course
    {
        int m_rounds = 0;
        int m_roundsWithRepeats = 0;
        int m_roundsWithGoals = 0;
        double m_secondsToGoal = 0;          // The first one of each.
        std::array<int, Players> m_points{}; // By start.
        std::array<int, Players> m_firsts{}; // The same, of those who were first in the hole.

        int m_balls = 0;
        int m_goals = 0;
        int m_shots = 0;
        int m_vainShots = 0;
        int m_dips = 0; // Into the water.
        int m_stuckBalls = 0;
        int m_idleBalls = 0;
    };

    Course& CourseOf(const Game::Match& match);
    void FollowBall(const Game::Match& match, const Game::Ball& ball);
    void CountShot(const Game::Match& match, const Game::Ball& ball, Way& way);
    void CountDip(const Game::Match& match, const Game::Ball& ball, Way& way);
    void EndLevel(const Game::Match& match);

    int m_matches = 0;
    std::array<double, Players> m_wins{}; // By slot. Those who lead with as many points share one.

    // The first player.
    std::array<int, Players> m_places{};
    int m_withPoints = 0;
    double m_secondsInHole = 0; // Until the level's end.
    int m_firstShots = 0;
    int m_lateFirstShots = 0; // Others had pushed the ball away before.

    std::map<std::string, Course> m_courses; // By level and node.

    // Of the level that is being played.
    std::optional<Routes> m_routes;
    std::array<Way, Players> m_ways;
};
