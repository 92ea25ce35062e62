#pragma once

#include "engine/maths/Vector.h"
#include "engine/objects/Component.h"
#include "engine/text/EnumNames.h"

// For models of balls.
namespace Game
{

// Keeps what is below it upright, however the ball rolls.
class BallStabiliser : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = 50; // After all that turns the ball.

    void OnLateUpdate() override;
};

// Turns evenly, for decoration.
class Rotating_Ball : public Engine::Component
{
public:
    enum class Space
    {
        World,
        Self
    };

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<Rotating_Ball>& type);

private:
    Engine::Vector3 m_angularVelocity; // Degrees a second around each axis.
    Space m_space = Space::Self;
    bool m_isInGame = false; // The match turns it.
};
constexpr auto EnumNames(Rotating_Ball::Space)
{
    return Engine::NamesBetween<Rotating_Ball::Space::World, Rotating_Ball::Space::Self>();
}

} // namespace Game
