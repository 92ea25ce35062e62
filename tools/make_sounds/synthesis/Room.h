#pragma once

#include <span>

namespace Tools
{

// Adds what a small, friendly room makes of the sound. The sides, 0 and 1, have walls of their own.
void AddRoom(std::span<float> samples, float level, int side);

} // namespace Tools
