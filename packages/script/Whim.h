#pragma once

#include "engine/random/Random.h"
#include "packages/script/Script.h"

#include <span>

namespace Script
{

// What a press would reach now, where it is in fractions of the screen. Some objects are left alone, with all below
// them.
struct Control
{
    Engine::Vector2 m_point;
    std::string m_name;
};
std::vector<Control> FindControls(std::span<const std::string> without);

// What somebody does who tries out what there is, and the line of a script that does it again.
struct Whim
{
    Action m_action;
    std::string m_line;
};
Whim FollowWhim(Engine::Random& random, std::span<const std::string> without);

} // namespace Script
