#pragma once

#include "engine/maths/Vector.h"

namespace Game::Utils
{

// The point of the ground that the camera sees behind any point in front of it.
Engine::Vector3 CalculateScreenWorldPosition(const Engine::Vector3& camera, const Engine::Vector3& point);

// The heading on the ground, clockwise from +z, between -180 and 180.
float DegreesBetweenTwoPoints(const Engine::Vector3& from, const Engine::Vector3& to);

} // namespace Game::Utils
