/*
 * Tells a match line by line by comparing, after each frame, the current state with what was told
 * before. Update runs four steps in a fixed order: the stage comes before shots and goals because
 * a countdown clears the strokes and scorers that both rely on. Shots are gathered for a second
 * and told together, yet Write lets gathered shots out first, so no timed line overtakes them. The
 * rows of the standings go straight to the writer, without a time.
 */
#include "apps/simulate/MatchReport.h"

#include "engine/text/Format.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/GameModeManager.h"

using namespace Game;

namespace
{

// "Ann", "Ann and Bob", "Ann, Bob and Cleo".
std::string Join(const std::vector<std::string>& names)
{
    std::string text;
    for (std::size_t i = 0; i < names.size(); ++i)
        text += (i == 0 ? "" : i + 1 == names.size() ? " and " : ", ") + names[i];
    return text;
}

std::string Count(int count, std::string_view thing)
{
    return Engine::Format("{0} {1}{2}", count, thing, count == 1 ? "" : "s");
}

constexpr double SecondsUntilGoalsAreFinal = 2;

} // namespace

MatchReport::MatchReport(RIROSimulation& simulation, Writer writer)
    : m_simulation(simulation),
      m_writer(std::move(writer))
{
}

void MatchReport::Update()
{
    if (!m_simulation.Session()->IsSynced())
        return;
    TellPlayers();
    TellStage();
    TellShots();
    TellGoals();
}

void MatchReport::TellPlayers()
{
    std::vector<std::string> players;
    std::vector<std::string> newcomers;
    for (const PlayerState& player : m_simulation.State().m_players.PlayerStates())
    {
        if (!player.IsActive() || player.HasLeft())
            continue;
        players.push_back(player.m_botPersonae.m_name + (player.m_isBot ? " (bot)" : ""));
        // m_players still holds the last frame's names here, so a name it lacks is new. Someone
        // who left and returns joins again, and so does a player whose "(bot)" ending changes.
        if (!std::ranges::count(m_players, players.back()))
            newcomers.push_back(players.back());
    }
    if (!newcomers.empty())
        Write(Join(newcomers) + (newcomers.size() == 1 ? " joins" : " join"));
    m_players = std::move(players);
}

void MatchReport::TellStage()
{
    using enum GameManager::Stage;
    const GameManager::Stage stage = GameManager::Instance()->CurrentStage();
    // Stands before the comparison of stages, because the wait mostly ends in a frame without a
    // change, where the return below would skip it.
    if (m_standingsDue && Now() >= *m_standingsDue)
    {
        m_standingsDue.reset();
        WriteStandings("Standings", false);
    }
    // m_stage is empty at first and equals no stage, so the first call gets past this.
    if (std::exchange(m_stage, stage) == stage)
        return;
    const Level& level = m_simulation.GetMatch().CurrentLevel();
    switch (stage)
    {
    case Unknown:
        Write("The lobby waits for more players");
        break;
    case Countdown:
        // TellShots tells only counts above the stored ones, and TellGoals each scorer once. Kept
        // from the last level, both would hold back news of this one.
        m_strokes.clear();
        m_scorers.clear();
        Write(Engine::Format(
            "Level {0}: {1}, node {2}", m_simulation.State().m_totalCompletedLevels + 1, level.m_id, level.m_node));
        break;
    case LevelResults:
        m_standingsDue = Now() + SecondsUntilGoalsAreFinal;
        break;
    default:
        break;
    }
}

void MatchReport::TellShots()
{
    const Match& match = m_simulation.GetMatch();
    if (Now() >= m_shotsSince + 1)
        WriteShots();

    for (const Ball& ball : match.Balls())
    {
        int& strokes = m_strokes[ball.m_orvaneId];
        const PlayerState* player = match.State().m_players.TryGetPlayerState(ball.m_orvaneId);
        // The stored count only rises: with 2 stored, a ball that falls back to 1 and returns to 2
        // tells nothing, while 3 does. Without a player the count stays as it is, so the shot is
        // told once the player is found.
        if (!player || std::exchange(strokes, std::max(strokes, ball.m_totalStrokes)) >= ball.m_totalStrokes)
            continue;
        if (m_shooters.empty())
            m_shotsSince = Now();
        if (!std::ranges::count(m_shooters, player->m_botPersonae.m_name))
            m_shooters.push_back(player->m_botPersonae.m_name);
    }
}

void MatchReport::WriteShots()
{
    // Emptied before Write, which calls this method again and would otherwise never come to an
    // end.
    const std::vector<std::string> shooters = std::exchange(m_shooters, {});
    if (!shooters.empty())
        Write(Join(shooters) + (shooters.size() == 1 ? " shoots" : " shoot"));
}

// From the standings, where they are final.
void MatchReport::TellGoals()
{
    std::vector<const LeaderboardEntry*> finished;
    // The order of the conditions matters: only those who finished may enter m_scorers, or their
    // goals would never be told.
    for (const LeaderboardEntry& entry : LeaderboardManager::Instance()->Entries())
        if (entry.DidFinish() && m_scorers.insert(entry.m_orvaneId).second)
            finished.push_back(&entry);
    // Several goals can turn up in one frame, and the entries needn't stand in the order of the
    // goals.
    std::ranges::sort(finished, {}, &LeaderboardEntry::m_frameSunk);
    const Match& match = m_simulation.GetMatch();
    for (const LeaderboardEntry* entry : finished)
    {
        const SubFrame subFrames = entry->m_frameSunk - match.State().m_toyStartSubFrame;
        Write(Engine::Format(
            "{0} is in the goal after {1:F1} s and {2}", entry->m_alias,
            match.Time().SubStepFrameNumberToTimeInSeconds(subFrames), Count(m_strokes[entry->m_orvaneId], "shot")));
    }
}

void MatchReport::WriteFinalStandings()
{
    WriteStandings("Final standings", true);
}

void MatchReport::WriteStandings(std::string_view title, bool isFinal)
{
    std::vector<LeaderboardEntry> entries(
        LeaderboardManager::Instance()->Entries().begin(), LeaderboardManager::Instance()->Entries().end());
    // Stable, so players with equal points keep the order of the leaderboard. They still get
    // places of their own: 10, 10 and 5 points give 1, 2 and 3.
    std::ranges::stable_sort(entries, std::greater(), &LeaderboardEntry::m_currentPoints);
    Write(title);
    int place = 0;
    const bool hasPoints = !GameModeManager::IsInfinite(m_simulation.State());
    for (const LeaderboardEntry& entry : entries)
        m_writer(Engine::Format(
            !hasPoints ? "  {0}. {1}"
            : isFinal  ? "  {0}. {1,-20}{2,4} points"
                       : "  {0}. {1,-20}{2,4} points  (+{3})",
            ++place, entry.m_alias, entry.m_currentPoints, entry.m_pointsEarned));
}

double MatchReport::Now() const
{
    const Match& match = m_simulation.GetMatch();
    // The current subframe can be below zero, which counts as the start.
    return match.Time().SubStepFrameNumberToTimeInSeconds(std::max(match.CurrentSubFrame(), SubFrame(0)));
}

void MatchReport::Write(std::string_view line)
{
    WriteShots(); // They came before.
    // Cut, not rounded: 75.9 seconds give 01:15.
    const int seconds = int(Now());
    m_writer(Engine::Format("{0:D2}:{1:D2}  {2}", seconds / 60, seconds % 60, line));
}
