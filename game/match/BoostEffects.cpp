#include "game/match/BoostEffects.h"

#include "game/match/Match.h"

namespace Game
{

namespace
{

class NoneBoostEffect : public ABoostEffect
{
};

class SpeedBoostEffect : public ABoostEffect
{
public:
    void Activate(Ball& ball) const override
    {
        ABoostEffect::Activate(ball);
        ball.m_impulseMultiplier = ball.GetMatch().Content().m_boosts.m_boostSpeedImpulseMultiplier;
    }
    void Deactivate(Ball& ball) const override { ball.m_impulseMultiplier = 1; }
};

// Nothing on the ground acts on the ball. The data is the sub-frame at which that ends.
class HoverBoostEffect : public ABoostEffect
{
public:
    void Activate(Ball& ball) const override
    {
        ABoostEffect::Activate(ball);
        ball.m_boostData = -1;
        ball.m_impulseMultiplier = ball.GetMatch().Content().m_boosts.m_boostHoverImpulseMultiplier;
        ball.TriggerAllListeners(false);
    }
    void Deactivate(Ball& ball) const override
    {
        ball.m_impulseMultiplier = 1;
        ball.TriggerAllListeners(true);
    }
    void PlayerHitBall(Ball& ball) const override
    {
        ABoostEffect::PlayerHitBall(ball);
        const Match& match = ball.GetMatch();
        ball.m_boostData =
            int(ball.m_frameLastHit + match.SecondsToSubFrames(match.Content().m_boosts.m_boostHoverDuration));
    }

protected:
    bool BoostEnded(const Ball& ball, SubFrame subFrame) const override { return int(subFrame) == ball.m_boostData; }
};

// The data is the number of bounces at which it ends. They count from the shot on: while the ball waits for that,
// others may bump into it.
class BounceBoostEffect : public ABoostEffect
{
public:
    void Activate(Ball& ball) const override
    {
        ABoostEffect::Activate(ball);
        StartCounting(ball);
    }
    void PlayerHitBall(Ball& ball) const override
    {
        ABoostEffect::PlayerHitBall(ball);
        StartCounting(ball);
    }
    void OnHitSurface(Ball& ball) const override
    {
        // A shot may be faster than what the game pushes: that would slow it down.
        const bool isFast = Engine::Length(ball.Body().m_velocity) >= Ball::MaxSpeed;
        if (ball.m_totalBounces < ball.m_boostData && !isFast)
            ball.MultiplyVelocity(ball.GetMatch().Content().m_boosts.m_boostBounceVelocityMultiplier);
    }

protected:
    bool BoostEnded(const Ball& ball, SubFrame) const override
    {
        return ball.m_boostState != BoostState::Waiting && ball.m_totalBounces >= ball.m_boostData;
    }

private:
    static void StartCounting(Ball& ball)
    {
        ball.m_boostData = ball.m_totalBounces + ball.GetMatch().Content().m_boosts.m_boostBounceMaxBounces;
    }
};

} // namespace

const ABoostEffect& ABoostEffect::Of(BoostType type)
{
    static const NoneBoostEffect None;
    static const SpeedBoostEffect Speed;
    static const HoverBoostEffect Hover;
    static const BounceBoostEffect Bounce;
    switch (type)
    {
    case BoostType::None:
        return None;
    case BoostType::Speed:
        return Speed;
    case BoostType::Wings:
        return Hover;
    case BoostType::Bounce:
        return Bounce;
    case BoostType::MAX:
        break;
    }
    throw std::out_of_range("m_currentBoost");
}

void ABoostEffect::Activate(Ball& ball) const
{
    ball.m_boostState = BoostState::Waiting;
    ball.m_boostData = 0;
}

void ABoostEffect::PlayerHitBall(Ball& ball) const
{
    ball.m_boostState = BoostState::Putt;
}

void ABoostEffect::AdvanceFrame(Ball& ball) const
{
    if (ball.m_boostState == BoostState::Putt && !ball.HasPendingHit() && !ball.m_isMoving)
        ball.m_boostState = BoostState::Stopped;
}

bool ABoostEffect::BoostEndedThisFrame(const Ball& ball, SubFrame subFrame) const
{
    return ball.m_boostState == BoostState::Stopped || BoostEnded(ball, subFrame);
}

} // namespace Game
