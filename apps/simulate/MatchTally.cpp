#include "apps/simulate/MatchTally.h"

#include "apps/simulate/SimulateOptions.h"

#include <cstdio>

using namespace Game;

namespace
{

double Percent(double part, double whole)
{
    return whole > 0 ? 100 * part / whole : 0;
}

void PrintNumbers(const char* title)
{
    std::printf("%-24s", title);
    for (int number = 1; number <= SimulateOptions::MaxPlayers; ++number)
        std::printf("%6d.", number);
}

void PrintRow(std::string_view title, const auto& sums, double count)
{
    std::printf("%-24.*s", int(title.size()), title.data());
    for (const auto sum : sums)
        std::printf("%7.1f", double(sum) / count);
}

} // namespace

void MatchTally::Update(const Match& match)
{
    if (match.State().m_phase == GamePhase::Toy)
    {
        m_isPlaying = true;
        for (const Ball& ball : match.Balls())
            FollowBall(match, ball);
    }
    else if (std::exchange(m_isPlaying, false))
        EndLevel(match);
}

void MatchTally::FollowBall(const Match& match, const Ball& ball)
{
    constexpr float Alike = 0.25F; // As a part of the strength.
    constexpr float Pushed = 0.2F;

    Way& way = m_ways[std::size_t(ball.BallIndex())];
    const bool isFirstShot = way.m_strokes == 0 && ball.m_totalStrokes == 1;
    way.m_strokes = ball.m_totalStrokes;
    if (isFirstShot && match.IsLocal(ball))
    {
        const Engine::Vector3& start = match.CurrentLevel().m_startPositions[std::size_t(ball.BallIndex())];
        ++m_firstShots;
        m_lateFirstShots += Engine::Distance(start, ball.m_lastHitPosition) > Pushed;
    }

    const bool isInWater = ball.m_entry == PlayerInput::InputType::Drowned || ball.HasDrownedBall();
    if (std::exchange(way.m_isInWater, isInWater) || !isInWater || !ball.m_isBot)
        return;
    ++m_courses[match.CurrentLevel().m_id].m_dips;
    const Engine::Vector3& shot = ball.m_ballHitVelocity;
    const bool isAlike = Engine::Distance(shot, way.m_shotIntoWater) < Alike * Engine::Length(shot);
    way.m_hasRepeated |= isAlike && way.m_strokeIntoWater == ball.m_totalStrokes - 1;
    way.m_strokeIntoWater = ball.m_totalStrokes;
    way.m_shotIntoWater = shot;
}

void MatchTally::EndLevel(const Match& match)
{
    Course& course = m_courses[match.CurrentLevel().m_id];
    ++course.m_rounds;
    course.m_roundsWithRepeats += std::ranges::any_of(m_ways, &Way::m_hasRepeated);
    m_ways = {};
    for (const Ball& ball : match.Balls())
    {
        course.m_bots += ball.m_isBot;
        if (!ball.HasSunkBall())
            continue;
        course.m_goals += ball.m_isBot;
        course.m_points.at(std::size_t(ball.BallIndex())) +=
            match.Rules().GetPointsEarned(match.State(), match.GetBallSunkPosition(ball));
        if (match.IsLocal(ball))
            m_secondsInHole +=
                match.Time().SubStepFrameNumberToTimeInSeconds(match.CurrentSubFrame() - ball.m_frameBallSink);
    }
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
        if (points(player) == most)
            m_wins.at(std::size_t(player->m_slotIndex)) += 1.0 / double(winners);
        if (player->m_orvaneId != match.LocalPlayerId() || player->m_isBot)
            continue;
        m_withPoints += player->m_playerScore > 0;
        ++m_places.at(std::size_t(
            std::ranges::count_if(players, [&](const PlayerState* other) { return points(other) > points(player); })));
    }
}

void MatchTally::PrintPlacesHead()
{
    PrintNumbers("Of 100 matches");
    std::printf("%13s%13s%13s\n", "with points", "s in hole", "late start");
}

void MatchTally::PrintPlaces(std::string_view title) const
{
    PrintRow(title, m_places, m_matches / 100.0);
    std::printf(
        "%13.1f%13.1f%12.0f%%\n", Percent(m_withPoints, m_matches), m_secondsInHole / m_matches,
        Percent(m_lateFirstShots, m_firstShots));
    std::fflush(stdout);
}

void MatchTally::PrintStartsAndBots() const
{
    PrintNumbers("Points from start");
    for (const auto& [level, course] : m_courses)
    {
        std::printf("\n");
        PrintRow(level, course.m_points, course.m_rounds);
    }
    std::printf("\n");
    PrintRow("Wins in 100 matches", m_wins, m_matches / 100.0);

    std::printf("\n\n%-24s%13s%14s%18s\n", "Bots", "in the hole", "in the water", "twice running");
    for (const auto& [level, course] : m_courses)
        std::printf(
            "%-24s%12.0f%%%14.1f%17.0f%%\n", level.c_str(), Percent(course.m_goals, course.m_bots),
            course.m_dips / double(course.m_rounds), Percent(course.m_roundsWithRepeats, course.m_rounds));
    std::fflush(stdout);
}
