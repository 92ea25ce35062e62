#pragma once

#include "engine/maths/Vector.h"

#include <string>
#include <string_view>

namespace Engine
{
class Transform;
} // namespace Engine

namespace Script
{

// Where something is on the screen, or why nobody can point at it.
struct Sight
{
    Engine::Vector2 m_point; // In pixels.
    std::string m_obstacle = {};
};

// To press something, it must also take the press.
Sight LookAt(Engine::Transform& transform, bool forPress);
Sight LookFor(const std::string& name, bool forPress);

// Whether something has a name, or a path that ends like this ("Shop/BuyButton").
bool HasPath(const Engine::Transform& transform, std::string_view path);

Engine::Vector2 ToPixels(Engine::Vector2 fractions);

} // namespace Script
