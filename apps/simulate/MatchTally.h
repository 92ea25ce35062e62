#pragma once

#include "game/match/Match.h"

#include <map>

// What players would hold against matches, counted over any number of them: a place behind bots, a long wait in the
// hole, a start that seldom wins, bots that do the same again in vain.
class MatchTally
{
public:
    // Within the first player's application: after each of its frames, and once the last goals of a match are final.
    void Update(const Game::Match& match);
    void EndMatch(const Game::Match& match);

    static void PrintPlacesHead();
    void PrintPlaces(std::string_view title) const;
    void PrintStartsAndBots() const;

private:
    static constexpr std::size_t Players = 8;

    // A ball's way through a level.
    struct Way
    {
        int m_strokes = 0;
        bool m_isInWater = false;
        int m_strokeIntoWater = -1; // The last one.
        Engine::Vector3 m_shotIntoWater{};
        bool m_hasRepeated = false; // It went there again by the same shot.
    };

    // What came of a level.
    struct Course
    {
        int m_rounds = 0;
        std::array<int, Players> m_points{}; // By start.
        int m_bots = 0;
        int m_goals = 0; // Theirs, and so on.
        int m_dips = 0;  // Into the water.
        int m_roundsWithRepeats = 0;
    };

    void FollowBall(const Game::Match& match, const Game::Ball& ball);
    void EndLevel(const Game::Match& match);

    int m_matches = 0;
    std::array<double, Players> m_wins{}; // By slot. Those who lead with as many points share one.

    // The first player.
    std::array<int, Players> m_places{};
    int m_withPoints = 0;
    double m_secondsInHole = 0; // Until the level's end.
    int m_firstShots = 0;
    int m_lateFirstShots = 0; // Others had pushed the ball away before.

    std::map<std::string, Course> m_courses;

    // Of the level that is being played.
    bool m_isPlaying = false;
    std::array<Way, Players> m_ways;
};
