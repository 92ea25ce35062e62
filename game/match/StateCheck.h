#pragma once

#include "game/match/Match.h"

namespace Game
{

// Numbers up to here stay finite in every step of the simulation.
inline constexpr float SoundLimit = 1e8F;

// Whether a match can have come to its present state by that moment. One that somebody else sent may hold anything:
// numbers at which each later frame fails, or a level that never ends. All that moves the balls has to be shorter than
// the limit.
bool IsPossible(const Match& match, SubFrame now, float limit = SoundLimit);

} // namespace Game
