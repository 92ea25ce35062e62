#include "game/match/AState.h"
#include "game/match/CourseOrder.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;

namespace
{

void ClearLevel(Match& match)
{
    for (Ball& ball : match.Balls())
    {
        ball.ResetSimulation();
        if (!ball.IsInPlay())
            continue;
        PlayerState* player = match.State().m_players.TryGetPlayerState(ball.m_orvaneId);
        if (!player)
            Log::Error(
                SIMULATION, "Ball {0} has owner {1} but playerstate doesn't exist!", ball.BallIndex(), ball.m_orvaneId);
        if (!player || player->HasLeft()) // The next level needs to know who has left.
        {
            ball.ClearPlayer();
            continue;
        }
        player->ResetSimulation();
        player->m_currentState = PlayState::Spectating;
        player->IncrementPlayerSeed();
    }
}

// Where to begin in a new order: not with what was played last, unless a new course was set.
template<class T, class Name>
int FirstOf(const std::vector<T>& order, const Name& name, std::string_view last, bool newCourse)
{
    return !newCourse && order.size() > 1 && name(order.front()) == last ? 1 : 0;
}

void PickLevel(Match& match)
{
    GameState& state = match.State();
    int next = state.m_currentLevel + 1;
    if (state.m_overridesChanged || next >= int(ShuffledLevels(state, match.Content()).size()))
    {
        Log::Warning(SIMULATION, "Incrementing Level Seed and Shuffling Levels");
        state.m_levelShuffleSeed = state.m_random.Next();
        const bool isCourseOver = !state.m_overridesChanged && !state.m_overrideDataList.empty();
        if (isCourseOver && state.m_overrideClearOnComplete)
        {
            state.m_overrideDataList.clear();
            state.m_overridesChanged = true;
            state.m_overrideClearOnComplete = false;
        }
        const auto name = [](const Level* level) { return std::string_view(level->m_id); };
        next =
            FirstOf(ShuffledLevels(state, match.Content()), name, state.m_currentLevelName, state.m_overridesChanged);
    }
    SetCurrentLevel(state, match.Content(), next);
}

void PickEnvironment(Match& match)
{
    GameState& state = match.State();
    const int period = match.Content().m_course.m_levelsPerCourse;
    const int played = period == 0 ? state.m_totalCompletedLevels : state.m_totalCompletedLevels % period;
    if (played != 0 && !state.m_overridesChanged)
        return;
    int next = state.m_currentEnvironment + 1;
    if (state.m_overridesChanged || next >= int(ShuffledEnvironments(state, match.Content()).size()))
    {
        Log::Warning(SIMULATION, "Incrementing Environment Seed and Shuffling Environments");
        state.m_environmentShuffleSeed = state.m_random.Next();
        const auto name = [](const std::string& environment) { return std::string_view(environment); };
        next = FirstOf(
            ShuffledEnvironments(state, match.Content()), name, state.m_currentEnvironmentName,
            state.m_overridesChanged);
    }
    SetCurrentEnvironment(state, match.Content(), next);
}

void SetUpNextLevel(Match& match)
{
    GameState& state = match.State();
    ++state.m_totalCompletedLevels;
    PickLevel(match);
    PickEnvironment(match);
    state.m_overridesChanged = false;
    match.ChangeLevel();
    Log::Info(
        SIMULATION, "Set up next game {0} {1} {2} {3} {4} {5}", state.m_currentEnvironmentName,
        state.m_currentLevelName, state.m_currentNode, state.m_levelShuffleSeed, state.m_environmentShuffleSeed,
        state.m_interstitialCounter);
}

} // namespace

void ResultsState::EnterState(Match& match, SubFrame subFrame) const
{
    GameState& state = match.State();
    for (PlayerState& player : state.m_players.PlayerStates())
        if (player.IsActive() && player.m_currentState == PlayState::Playing)
            player.m_currentState = PlayState::Spectating;

    const bool goesOn = !match.IsLastLevel();
    if (!goesOn)
        match.QueueEvent(RoomEvent::FinalResultsOpen);
    EndAfter(
        match, subFrame, goesOn ? match.Timings().m_nextLevelWaitPeriod : match.Timings().m_finalResultsMaxWaitTime);
    if (--state.m_interstitialCounter < 0)
        state.m_interstitialCounter = match.Content().m_misc.m_levelsBetweenInterstitials - 1;
}

GamePhase ResultsState::AdvanceFrame(Match& match, SubFrame subFrame) const
{
    if (subFrame < match.State().m_nextPhaseAtFrame)
    {
        for (Ball& ball : match.Balls())
            ball.CurrentBoostEffect().AdvanceFrame(ball);
        return GamePhase::Undefined;
    }
    ClearLevel(match);
    if (!match.IsLastLevel())
    {
        SetUpNextLevel(match);
        return GamePhase::Loading;
    }
    Log::Warning(SIMULATION, "Round Limit Reached, Ending Game");
    match.QueueEvent(RoomEvent::MatchEnded);
    match.State().m_nextPhaseAtFrame = SubFrame::Never;
    return GamePhase::Undefined;
}

} // namespace Game
