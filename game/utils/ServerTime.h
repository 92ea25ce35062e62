#pragma once

#include "engine/time/DateTime.h"

#include <chrono>

namespace Game::Utils
{

// The back-end's clock, which counts where players could gain by changing their own. In UTC and whole seconds.
Engine::DateTime GetServerTime();
// The same moment in the player's time zone.
Engine::DateTime GetLocalServerTime();
// The moment of such a reading on the back-end's clock.
Engine::DateTime ToServerTime(Engine::DateTime local);

// Negative once it has passed.
std::chrono::milliseconds TimeUntil(const Engine::DateTime& time);

} // namespace Game::Utils
