#pragma once

#include "game/match/PlayerInput.h"

namespace Game
{

class Ball;

// What a boost does to the ball that carries it. Effects keep nothing themselves: a ball has the state of its current
// boost, and a number whose meaning is the effect's own.
class ABoostEffect
{
public:
    enum class BoostState : int
    {
        Waiting = 0, // For a shot.
        Putt = 1,
        Stopped = 2 // The ball came to rest after the shot.
    };
    friend constexpr auto EnumNames(BoostState)
    {
        return Engine::NamesBetween<BoostState::Waiting, BoostState::Stopped>();
    }

    // A std::out_of_range for what is no boost.
    static const ABoostEffect& Of(BoostType type);

    virtual ~ABoostEffect() = default;
    virtual void Activate(Ball& ball) const;
    virtual void Deactivate(Ball&) const {}
    virtual void PlayerHitBall(Ball& ball) const;
    virtual void OnHitSurface(Ball&) const {}

    void AdvanceFrame(Ball& ball) const;
    bool BoostEndedThisFrame(const Ball& ball, SubFrame subFrame) const;

protected:
    virtual bool BoostEnded(const Ball&, SubFrame /*subFrame*/) const { return false; }
};

} // namespace Game
