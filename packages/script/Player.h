#pragma once

#include "engine/async/Task.h"
#include "packages/script/Script.h"

#include <functional>

namespace Script
{

// Tells the state in which the game is, for scripts that wait for one.
using StateReader = std::function<std::string()>;
// Takes the application away from the person for so many seconds, between this frame and the next one.
using Absence = std::function<void(float seconds)>;

// Does what a script says, as a person would: with a finger and keys, on what is on the screen of the current
// application. It waits until a press would reach what it is meant for, and gives up after a while with a ScriptError.
Engine::Task<void> Play(std::vector<Line> script, StateReader state, Absence leave = {});

} // namespace Script
