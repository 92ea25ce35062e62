#pragma once

#include "game/match/Match.h"

namespace Game
{

// Whether all numbers that move the balls are finite, and shorter than the limit.
bool AreBelow(float limit, std::span<const Ball> balls);

// Numbers up to here stay finite in every step of the simulation.
inline constexpr float SoundLimit = 1e8F;

// Whether a match can have come to its present state by that moment. One that somebody else sent may hold anything:
// numbers at which each later frame fails, or a level that never ends.
bool IsPossible(const Match& match, SubFrame now);

} // namespace Game
