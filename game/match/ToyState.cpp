#include "game/match/AState.h"

namespace Game
{

namespace
{

void AdvanceBall(Match& match, Ball& ball, int subFrame)
{
    if (ball.HasDrownedBall())
    {
        const int delay = match.SecondsToSubFrames(match.Content().m_obstacles.m_outOfBoundsResetSeconds);
        if (subFrame - ball.m_frameBallDrown >= delay)
        {
            ball.m_frameBallDrown = -1;
            ball.PlaceAt(ball.m_lastHitPosition);
        }
        return;
    }
    const int delay = match.SecondsToSubFrames(match.Content().m_ball.m_hitBallDelaySeconds);
    if (ball.HasPendingHit() && subFrame - ball.m_frameToHitBall >= delay)
    {
        const int frames = subFrame / match.Substeps() - match.State().m_roundStartFrame;
        ball.Hit(subFrame, match.Time().FrameNumberToTimeInSeconds(frames));
    }
    ball.CurrentBoostEffect().AdvanceFrame(ball);
}

} // namespace

void ToyState::EnterState(Match& match, int subFrame) const
{
    match.State().m_toyStartSubFrame = subFrame;
    match.State().m_nextPhaseAtFrame = subFrame + match.SecondsToSubFrames(match.Timings().m_levelDuration);
}

GamePhase ToyState::AdvanceFrame(Match& match, int subFrame) const
{
    constexpr double LastSeconds = 3; // After the last ball is in.

    GameState& state = match.State();
    if (subFrame ==
        state.m_nextPhaseAtFrame - match.SecondsToSubFrames(match.Content().m_course.m_levelTimeIsAlmostUpWarning))
        match.QueueEvent(PlayAudioEvent{AudioType::CountdownWarningTimer, MatchAsRaiser});

    // In their very first match, new players have the time they need.
    const bool onlyPeopleCount = state.m_mode == GameMode::NUF && state.m_nufPart == 0;
    constexpr int None = std::numeric_limits<int>::max();
    int firstGoal = None;
    bool isNobodyPlaying = true;
    for (Ball& ball : match.Balls())
    {
        if (ball.HasSunkBall() && state.m_players.TryGetPlayerState(ball.m_orvaneId))
        {
            if (!onlyPeopleCount || !ball.m_isBot)
                firstGoal = std::min(firstGoal, ball.m_frameBallSink);
        }
        else if (state.m_players.IsPlayerCurrentlyPlaying(ball.m_orvaneId))
        {
            AdvanceBall(match, ball, subFrame);
            isNobodyPlaying = false;
        }
    }

    int& end = state.m_nextPhaseAtFrame;
    if (isNobodyPlaying)
        end = std::min(end, subFrame + match.SecondsToSubFrames(LastSeconds));
    else if (firstGoal != None)
        end = std::min(end, firstGoal + match.SecondsToSubFrames(match.Timings().m_levelEndPeriodAfterGoal));
    return subFrame >= end ? GamePhase::Results : GamePhase::Undefined;
}

} // namespace Game
