#pragma once

#include "engine/maths/Vector.h"

#include <string>

// The colours that tell the players of a match apart. Players count from 1 to 8; any other number is black.
namespace Game::BallHelpers
{

Engine::Colour GetColorForPlayer(int player);

// "#6989C4FF"
std::string GetHexColorForPlayer(int player);

} // namespace Game::BallHelpers
