#pragma once

#include "engine/async/Task.h"

#include <functional>

namespace Privacy
{

// Ends with whether the condition came true within that time.
Engine::Task<bool> WaitUntilTimed(std::function<bool()> condition, double seconds);

} // namespace Privacy
