#pragma once

namespace Engine
{
class Camera;
} // namespace Engine

namespace Game
{

// Of the screens that texts and buttons are made for. On wider ones they take as much of the height.
inline constexpr float InterfaceShape = 9.0F / 16;

// Degrees from top to bottom. Screens that are narrower than the shape see more of them, so that all see as much from
// side to side.
float FieldOfViewFor(const Engine::Camera& camera, float degrees, float shape);

} // namespace Game
