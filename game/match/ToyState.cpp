#include "game/match/AState.h"

namespace Game
{

namespace
{

void AdvanceBall(Match& match, Ball& ball, SubFrame subFrame)
{
    if (ball.HasDrownedBall())
    {
        const SubFrame delay = match.SecondsToSubFrames(match.Content().m_obstacles.m_outOfBoundsResetSeconds);
        if (subFrame - ball.m_frameBallDrown < delay)
            return;
        if (const auto place = match.FindFreePlace(ball.m_lastHitPosition))
        {
            ball.m_frameBallDrown = SubFrame::None;
            ball.PlaceAt(*place);
        }
        return;
    }
    const SubFrame delay = match.SecondsToSubFrames(match.Content().m_ball.m_hitBallDelaySeconds);
    if (ball.HasPendingHit() && subFrame - ball.m_frameToHitBall >= delay)
    {
        const Frame frames = match.Time().ToFrames(subFrame) - match.State().m_roundStartFrame;
        ball.Hit(subFrame, match.Time().FrameNumberToTimeInSeconds(frames));
    }
    ball.CurrentBoostEffect().AdvanceFrame(ball);
}

} // namespace

void ToyState::EnterState(Match& match, SubFrame subFrame) const
{
    match.State().m_toyStartSubFrame = subFrame;
    match.State().m_nextPhaseAtFrame = subFrame + match.SecondsToSubFrames(match.Timings().m_levelDuration);
}

GamePhase ToyState::AdvanceFrame(Match& match, SubFrame subFrame) const
{
    constexpr double LastSeconds = 3; // After the last ball is in.

    GameState& state = match.State();
    if (subFrame ==
        state.m_nextPhaseAtFrame - match.SecondsToSubFrames(match.Content().m_course.m_levelTimeIsAlmostUpWarning))
        match.QueueEvent(PlayAudioEvent{AudioType::CountdownWarningTimer, MatchAsRaiser});

    // In their very first match, new players have the time they need.
    const bool onlyPeopleCount = state.m_mode == GameMode::NUF && state.m_nufPart == 0;
    SubFrame firstGoal = SubFrame::Never;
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

    SubFrame& end = state.m_nextPhaseAtFrame;
    if (isNobodyPlaying)
        end = std::min(end, subFrame + match.SecondsToSubFrames(LastSeconds));
    else if (firstGoal != SubFrame::Never)
        end = std::min(end, firstGoal + match.SecondsToSubFrames(match.Timings().m_levelEndPeriodAfterGoal));
    return subFrame >= end ? GamePhase::Results : GamePhase::Undefined;
}

} // namespace Game
