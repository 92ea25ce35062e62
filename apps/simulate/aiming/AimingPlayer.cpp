#include "apps/simulate/aiming/AimingPlayer.h"

#include "engine/maths/Quaternion.h"

void AimingPlayer::Update()
{
    using enum Game::PlayerInput::InputType;

    const Game::Match& match = m_simulation.GetMatch();
    const Game::Ball* ball = m_simulation.LocalBall();
    if (match.State().m_phase != Game::GamePhase::Toy)
        m_routes.reset();
    if (!m_routes && match.State().m_phase == Game::GamePhase::Toy)
        m_routes.emplace(match.CurrentLevel());
    if (!m_routes || !ball || !ball->IsVisible() || ball->HasPendingHit() || !ball->IsBallAtRest())
        return m_shootsAt.reset(); // Whoever is pushed aims anew.
    if (!m_shootsAt)
        m_shootsAt = match.CurrentSubFrame() +
                     match.SecondsToSubFrames(m_skill.m_secondsToAim * double(m_random.Range(0.5F, 1.5F)));
    if (match.CurrentSubFrame() < *m_shootsAt)
        return;
    m_simulation.QueueAction({.m_type = Hit, .m_velocity = Aim(*ball)});
    m_shootsAt.reset();
}

Engine::Vector3 AimingPlayer::Aim(const Game::Ball& ball)
{
    constexpr float Farther = 4;  // So that a ball that slows down still reaches the hole.
    constexpr float Weakest = 20; // That a pull gives.

    const Engine::Vector3& from = ball.Body().m_position;
    const Engine::Vector3 target = m_routes->FindTarget(from);
    const Engine::Vector3 way{target.x - from.x, 0, target.z - from.z};
    const float wished = (Engine::Length(way) + Farther) * ball.Body().m_damping;
    const float strength =
        std::clamp(wished * (1 + Error(m_skill.m_strengthOff)), Weakest, Game::Ball::MaxShotStrength);
    return strength * (Engine::AngleAxis(Error(m_skill.m_degreesOff), Engine::Vector3::Up) * Engine::Normalised(way));
}

float AimingPlayer::Error(float usual)
{
    constexpr int Draws = 12; // Their sum has a standard deviation of 1.
    float sum = -Draws / 2.0F;
    for (int i = 0; i < Draws; ++i)
        sum += m_random.Value();
    return usual * sum;
}
