#pragma once

#include "engine/objects/Component.h"
#include "game/match/Ball.h"
#include "game/stage/hand/ILocalPlayerInputController.h"

namespace Engine
{
class Camera;
} // namespace Engine

namespace Game
{

class BallPullbackEffect;
class RIROSimulation;

// What pulling back from the ball to a place on the ground gives: a shot the other way, the stronger the further.
struct PullbackShot
{
    static constexpr float MinStrength = 20;
    static constexpr float MaxStrength = Ball::MaxShotStrength;
    static constexpr float CancelDistance = 1; // Closer than this the ball is only prodded.
    static constexpr float MaxDistance = 15;   // Beyond that.

    PullbackShot(const Engine::Vector3& ball, const Engine::Vector3& finger);

    // From 0 for the weakest, and for prods, to 1.
    static float ImpulseStrengthOf(const Engine::Vector3& velocity);

    Engine::Vector3 m_direction; // None from the ball itself.
    float m_distance;            // From 0 to 1.
    Engine::Vector3 m_velocity;
};

// The player's finger on their own ball. A drag pulls back a shot, a tap prods the ball away from the viewer, and a
// finger that rests on the ball changes its mind. The shot itself is the match's matter.
class BallLocalInput : public Engine::Component, public ILocalPlayerInputController
{
public:
    static constexpr float InitialControlBallRadius = 5; // A touch that begins closer than this aims.
    static constexpr float ProdShootStrength = 5;
    static constexpr double ProdMaxTime = 1; // Seconds.

    // Once. All have to outlive it.
    void Follow(RIROSimulation& simulation, const Engine::Camera& camera, BallPullbackEffect& effect);

    bool IsInBallTouchRange(Engine::Vector2 screenPosition) const;
    // The ball rests, ready to be aimed; and whether it may be shot already.
    bool IsValidStateForControl() const;
    bool IsValidStateForLocalBallMovement() const;

    void OnUpdate() override;
    void Tick() override;
    void InputScreenPress(Engine::Vector2 screenPosition) override;
    void InputScreenMove(Engine::Vector2 screenPosition) override;
    void InputScreenRelease(Engine::Vector2 screenPosition) override;
    void InputScreenCancel() override;

private:
    Engine::Vector3 FindGroundPoint(Engine::Vector2 screenPosition) const;
    float DistanceToBall(const Engine::Vector3& place) const;
    bool IsProdding() const { return DistanceToBall(m_finger) < PullbackShot::CancelDistance; }
    bool CancelShot() const;
    void AimAt(Engine::Vector2 screenPosition);
    Engine::Vector3 FindVelocity() const;

    RIROSimulation* m_simulation = nullptr;
    const Engine::Camera* m_camera = nullptr;
    BallPullbackEffect* m_pullbackUI = nullptr;
    Engine::Vector2 m_screenPosition; // Of the finger.
    Engine::Vector3 m_finger;         // On the ground, as it last aimed.
    double m_touchStartTime = 0;
};

} // namespace Game
