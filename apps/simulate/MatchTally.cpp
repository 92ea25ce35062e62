/*
 * Adds up what happens to balls and players over many matches and prints it as tables. Update
 * builds the routes in a level's first Toy frame, and their presence marks a level under way.
 * Until the phase changes, FollowBall keeps a Way for each ball; then EndLevel adds the ways and
 * the balls' results to the Course of that level and node, and the ways start afresh. EndMatch
 * adds places and wins. The sums stay raw, and only the Print methods divide them by matches,
 * rounds, balls or shots.
 */
#include "apps/simulate/MatchTally.h"

#include "apps/simulate/SimulateOptions.h"

#include <cstdio>

using namespace Game;

namespace
{

double Percent(double part, double whole)
{
    // Nothing counted yet gives 0 instead of a division by zero.
    return whole > 0 ? 100 * part / whole : 0;
}

void PrintNumbers(const char* title)
{
    std::printf("%-24s", title);
    // Six digits and the dot make 7 characters, the width of a number in PrintRow, so heads and
    // rows line up.
    for (int number = 1; number <= SimulateOptions::MaxPlayers; ++number)
        std::printf("%6d.", number);
}

// Divides each sum by the count. A hundredth of the real count gives percentages: 3 of 20 matches
// are 3 / 0.2 = 15.0. The line stays open for the caller to add columns or end it.
void PrintRow(std::string_view title, const auto& sums, double count)
{
    // A string_view needn't end in a null character, so its length goes along.
    std::printf("%-24.*s", int(title.size()), title.data());
    for (const auto sum : sums)
        std::printf("%7.1f", double(sum) / count);
}

} // namespace

void MatchTally::Update(const Match& match)
{
    if (match.State().m_phase == GamePhase::Toy)
    {
        if (!m_routes)
            m_routes.emplace(match.CurrentLevel());
        for (const Ball& ball : match.Balls())
            FollowBall(match, ball);
    }
    else if (m_routes)
    {
        // Comes before the resets, since it reads the ways. It also takes the course from the
        // current level, which must still be the one just played.
        EndLevel(match);
        m_routes.reset();
        m_ways = {};
    }
}

void MatchTally::FollowBall(const Match& match, const Ball& ball)
{
    constexpr double LongestRest = 8; // Seconds.

    Way& way = m_ways[std::size_t(ball.BallIndex())];
    if (std::exchange(way.m_strokes, ball.m_totalStrokes) < ball.m_totalStrokes)
        CountShot(match, ball, way);
    const bool isInWater = ball.m_entry == PlayerInput::InputType::Drowned || ball.HasDrownedBall();
    // Only the change from dry to wet counts, so a ball that stays in the water for many frames is
    // one dip.
    if (!std::exchange(way.m_isInWater, isInWater) && isInWater)
        CountDip(match, ball, way);
    // A ball that lay still before the Toy phase can't be shot yet, so its rest counts from the
    // phase's start. Once idle, the ball stays so for the level, even if a shot follows.
    const SubFrame ready = std::max(ball.m_restsSince, match.State().m_toyStartSubFrame);
    way.m_isIdle |= !ball.m_restsSince.IsNone() && !ball.HasPendingHit() &&
                    match.CurrentSubFrame() - ready > match.SecondsToSubFrames(LongestRest);
}

void MatchTally::CountShot(const Match& match, const Ball& ball, Way& way)
{
    constexpr float Pushed = 0.2F;
    constexpr float Nearer = 1;
    constexpr int ManyShots = 4;

    // Only the local player's first stroke counts here. If it begins more than 0.2 from the start
    // position, something moved the ball before.
    if (ball.m_totalStrokes == 1 && match.IsLocal(ball))
    {
        const Engine::Vector3& start = match.StartPosition(ball.BallIndex());
        ++m_firstShots;
        m_lateFirstShots += Engine::Distance(start, ball.m_lastHitPosition) > Pushed;
    }

    Course& course = CourseOf(match);
    ++course.m_shots;
    const float length = m_routes->WayToHole(ball.m_lastHitPosition);
    // Judges the shot before this one, by where its ball came to be hit again. If that shot began
    // 12 from the hole, a next one from 11.5 makes it vain, as 11.5 > 12 - 1, and one from 10.5
    // doesn't. A first stroke has nothing to compare with, and a ball's last shot is never judged.
    const bool wasVain = ball.m_totalStrokes > 1 && length > way.m_length - Nearer;
    course.m_vainShots += wasVain;
    // One useful shot sets the run back to 0. As the first stroke can't count, a ball is stuck at
    // its fifth stroke at the earliest.
    way.m_vainShots = wasVain ? way.m_vainShots + 1 : 0;
    way.m_isStuck |= way.m_vainShots >= ManyShots;
    way.m_length = length;
}

void MatchTally::CountDip(const Match& match, const Ball& ball, Way& way)
{
    constexpr float Alike = 0.25F; // As a part of the strength.

    ++CourseOf(match).m_dips;
    const Engine::Vector3& shot = ball.m_ballHitVelocity;
    // Compares direction and strength at once: for a shot of strength 8, the two velocities must
    // differ by less than 2.
    const bool isAlike = Engine::Distance(shot, way.m_shotIntoWater) < Alike * Engine::Length(shot);
    // The dip before must come from the stroke just before this one; a dry shot in between breaks
    // the repeat. Both fields are overwritten only after this.
    way.m_hasRepeated |= isAlike && way.m_strokeIntoWater == ball.m_totalStrokes - 1;
    way.m_strokeIntoWater = ball.m_totalStrokes;
    way.m_shotIntoWater = shot;
}

void MatchTally::EndLevel(const Match& match)
{
    Course& course = CourseOf(match);
    ++course.m_rounds;
    // Adds 1 for a round however many balls repeated a shot, while the next two lines count balls.
    course.m_roundsWithRepeats += std::ranges::any_of(m_ways, &Way::m_hasRepeated);
    course.m_stuckBalls += int(std::ranges::count_if(m_ways, &Way::m_isStuck));
    course.m_idleBalls += int(std::ranges::count_if(m_ways, &Way::m_isIdle));
    const auto seconds = [&match](SubFrame from, SubFrame to)
    { return match.Time().SubStepFrameNumberToTimeInSeconds(to - from); };
    for (const Ball& ball : match.Balls())
    {
        course.m_balls += ball.IsInPlay();
        if (!ball.HasSunkBall())
            continue;
        const int place = match.GetBallSunkPosition(ball);
        ++course.m_goals;
        // Points and first goals go to the start the ball had in this level, not to its index, so
        // the tables compare starts and not players.
        const std::size_t start = match.StartOf(ball.BallIndex());
        course.m_points.at(start) += match.Rules().GetPointsEarned(match.State(), place);
        // The wait lasts from the goal to this frame, the first one after the Toy phase.
        if (match.IsLocal(ball))
            m_secondsInHole += seconds(ball.m_frameBallSink, match.CurrentSubFrame());
        // What follows is counted once a round, for the first goal; with no goal, neither the
        // round nor its seconds enter the average.
        if (place != 1)
            continue;
        ++course.m_roundsWithGoals;
        ++course.m_firsts.at(start);
        course.m_secondsToGoal += seconds(match.State().m_toyStartSubFrame, ball.m_frameBallSink);
    }
}

MatchTally::Course& MatchTally::CourseOf(const Match& match)
{
    const Level& level = match.CurrentLevel();
    // Creates an empty course on the first visit. Nodes of one level are counted apart.
    return m_courses[Engine::Format("{0}.{1}", level.m_id, level.m_node)];
}

// In the standings, the player at the phone comes before others with as many points.
void MatchTally::EndMatch(const Match& match)
{
    std::vector<const PlayerState*> players;
    for (const PlayerState& player : match.State().m_players.PlayerStates())
        if (player.IsActive())
            players.push_back(&player);
    const auto points = [](const PlayerState* player) { return player->m_playerScore; };
    const int most = points(*std::ranges::max_element(players, {}, points));
    const auto winners = std::ranges::count(players, most, points);
    ++m_matches;
    for (const PlayerState* player : players)
    {
        // Leaders with equal points share the win: two get 0.5 each, so the slots' wins add up to
        // the number of matches.
        if (points(player) == most)
            m_wins.at(std::size_t(player->m_slotIndex)) += 1.0 / double(winners);
        if (player->m_orvaneId != match.LocalPlayerId() || player->m_isBot)
            continue;
        m_withPoints += player->m_playerScore > 0;
        // The index is the number of players with more points: with 12, 9, 9 and 5, a player with
        // 9 goes to index 1, printed under "2.".
        ++m_places.at(std::size_t(
            std::ranges::count_if(players, [&](const PlayerState* other) { return points(other) > points(player); })));
    }
}

void MatchTally::PrintPlayersHead()
{
    // 80 is the title's 24 and 8 columns of 7, so these heads stand above the three columns of 15
    // in PrintPlayer.
    std::printf("%-80s%15s%15s%15s\n", "", "With points", "In the hole", "1st shot late");
    PrintNumbers("% of matches in place");
    std::printf("%15s%15s%15s\n", "% of matches", "s a match", "% of levels");
}

void MatchTally::PrintPlayer(std::string_view title) const
{
    PrintRow(title, m_places, m_matches / 100.0);
    std::printf(
        "%15.1f%15.1f%15.1f\n", Percent(m_withPoints, m_matches), m_secondsInHole / m_matches,
        Percent(m_lateFirstShots, m_firstShots));
    // Shows each row as soon as it is done, even when the output goes to a file or a pipe.
    std::fflush(stdout);
}

void MatchTally::PrintStarts() const
{
    PrintNumbers("Player or start");
    std::printf("\n");
    PrintRow("% of matches won", m_wins, m_matches / 100.0);
    std::printf("\nPoints a round from each start\n");
    for (const auto& [level, course] : m_courses)
    {
        PrintRow(level, course.m_points, course.m_rounds);
        std::printf("\n");
    }
    std::printf("%% of first goals from each start\n");
    for (const auto& [level, course] : m_courses)
    {
        // A share of the rounds that had a goal, not of all: 10 firsts in 40 such rounds are 10 /
        // 0.4 = 25.0.
        PrintRow(level, course.m_firsts, course.m_roundsWithGoals / 100.0);
        std::printf("\n");
    }
    std::printf("\n");
    std::fflush(stdout);
}

void MatchTally::PrintBots() const
{
    struct Column
    {
        const char* m_title;
        const char* m_unit;
        double (*m_value)(const Course& course);
    };
    // Each entry holds a column's title, unit and formula, so a new column needs nothing but a new
    // entry. The lambdas capture nothing and thus turn into plain function pointers.
    constexpr Column Columns[] = {
        {"First goal", "after s", [](const Course& c) { return c.m_secondsToGoal / std::max(c.m_roundsWithGoals, 1); }},
        {"No goal", "% rounds", [](const Course& c) { return 100 - Percent(c.m_roundsWithGoals, c.m_rounds); }},
        {"In the hole", "% balls", [](const Course& c) { return Percent(c.m_goals, c.m_balls); }},
        {"Shots", "a ball", [](const Course& c) { return c.m_shots / double(c.m_balls); }},
        {"No nearer", "% shots", [](const Course& c) { return Percent(c.m_vainShots, c.m_shots); }},
        {"Into water", "a round", [](const Course& c) { return c.m_dips / double(c.m_rounds); }},
        {"Same again", "% rounds", [](const Course& c) { return Percent(c.m_roundsWithRepeats, c.m_rounds); }},
        {"Stuck", "% balls", [](const Course& c) { return Percent(c.m_stuckBalls, c.m_balls); }},
        {"Idle", "% balls", [](const Course& c) { return Percent(c.m_idleBalls, c.m_balls); }}};
    std::printf("%-24s", "");
    for (const Column& column : Columns)
        std::printf("%13s", column.m_title);
    std::printf("\n%-24s", "Bots");
    for (const Column& column : Columns)
        std::printf("%13s", column.m_unit);
    for (const auto& [level, course] : m_courses)
    {
        std::printf("\n%-24s", level.c_str());
        for (const Column& column : Columns)
            std::printf("%13.1f", column.m_value(course));
    }
    std::printf("\n");
    std::fflush(stdout);
}
