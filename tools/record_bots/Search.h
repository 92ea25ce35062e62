#pragma once

#include "tools/record_bots/Practice.h"

namespace Tools
{

// Velocities that bring the ball from where it is into the goal, in as few shots as a search finds. Empty when it finds
// no way in time. The practice is as before then.
std::vector<Engine::Vector3> FindShots(Practice& practice, Engine::Random& random);

} // namespace Tools
