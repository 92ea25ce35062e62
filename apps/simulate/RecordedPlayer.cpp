/*
 * Asks the recordings for the local ball's input at the current frame while the phase is Toy, and
 * queues it as the player's action if it is a hit; other inputs are dropped.
 */
#include "apps/simulate/RecordedPlayer.h"

using namespace Game;

void RecordedPlayer::Update()
{
    using enum PlayerInput::InputType;

    const Ball* ball = m_simulation.LocalBall();
    if (m_simulation.State().m_phase != GamePhase::Toy || !ball)
        return;
    const PlayerInput input = m_recordings.GetBotInputAtFrame(
        m_simulation.GetMatch(), ball->BallIndex(), m_simulation.Session()->CurrentFrameNumber());
    if (input.m_type == Hit)
        m_simulation.QueueAction({.m_type = Hit, .m_velocity = input.m_velocity});
}
