#pragma once

#include "engine/random/Random.h"
#include "packages/script/Script.h"

#include <span>

namespace Script
{

// What somebody does who tries out what there is, and the line of a script that does it again.
struct Whim
{
    Action m_action;
    std::string m_line;
};
Whim FollowWhim(Engine::Random& random, std::span<const std::string> without);

} // namespace Script
