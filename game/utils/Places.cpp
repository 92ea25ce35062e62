#include "game/utils/Places.h"

#include <cmath>
#include <numbers>

namespace Game::Utils
{

Engine::Vector3 CalculateScreenWorldPosition(const Engine::Vector3& camera, const Engine::Vector3& point)
{
    Engine::Vector3 ground = camera + (point - camera) * (-camera.y / (point.y - camera.y));
    ground.y = 0;
    return ground;
}

float DegreesBetweenTwoPoints(const Engine::Vector3& from, const Engine::Vector3& to)
{
    return std::atan2(to.x - from.x, to.z - from.z) * (180 / std::numbers::pi_v<float>);
}

} // namespace Game::Utils
