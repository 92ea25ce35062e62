#pragma once

namespace Engine
{
class Camera;
} // namespace Engine

namespace Game
{

// Degrees from top to bottom. Screens that are narrower than the shape see more of them, so that all see as much from
// side to side.
float FieldOfViewFor(const Engine::Camera& camera, float degrees, float shape);

} // namespace Game
