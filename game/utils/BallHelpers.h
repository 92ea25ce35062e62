#pragma once

#include "engine/maths/Vector.h"

#include <string>

// The colours that tell the players of a match apart. Players count from 1 to 8; any other number is black.
namespace Game::BallHelpers
{

Engine::Colour GetColorForPlayer(int player);

// "#6989C4FF"
std::string GetHexColorForPlayer(int player);

// By which players find what is theirs on the course. Their name has it, too.
inline constexpr Engine::Colour OwnColour{1, 0.82F, 0.24F, 1};

} // namespace Game::BallHelpers
