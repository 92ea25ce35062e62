#pragma once

#include "apps/simulate/aiming/Routes.h"
#include "engine/random/Random.h"
#include "game/match/RIROSimulation.h"

#include <optional>

// How well somebody plays.
struct Skill
{
    std::string_view m_name;
    double m_secondsToAim = 0; // Once the ball rests, on average.
    float m_degreesOff = 0;    // Two shots of three are within this.
    float m_strengthOff = 0;   // The same, as a part of the strength.
};

// Plays as people do who look and aim: to the hole if nothing stands before it, else as far as they see on the way.
class AimingPlayer
{
public:
    // The simulation has to outlive it.
    AimingPlayer(Game::RIROSimulation& simulation, const Skill& skill, std::uint64_t seed)
        : m_simulation(simulation),
          m_skill(skill),
          m_random(seed)
    {
    }

    // Before each frame of the device.
    void Update();

private:
    Engine::Vector3 Aim(const Game::Ball& ball);
    float Error(float usual); // Normally distributed.

    Game::RIROSimulation& m_simulation;
    Skill m_skill;
    Engine::Random m_random;
    std::optional<Routes> m_routes; // Of the level being played.
    std::optional<Game::SubFrame> m_shootsAt;
};
