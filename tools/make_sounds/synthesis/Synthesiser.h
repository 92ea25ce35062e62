#pragma once

#include "tools/make_sounds/synthesis/Score.h"

#include <array>
#include <vector>

namespace Tools
{

constexpr int SamplesPerSecond = 48000;

// Sound between -1 and 1, left and right. In mono the right one is empty.
using Recording = std::array<std::vector<float>, 2>;

// Plays a score. The loudest moment of what comes out is just below the loudest possible. A loop's end leads into its
// beginning, so that nobody hears where it is.
Recording Play(const Score& score);

// How loud it seems to an ear at its loudest moment, in decibels.
float LoudnessOf(const Recording& recording);

} // namespace Tools
