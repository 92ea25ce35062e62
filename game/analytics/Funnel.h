#pragma once

#include "game/liveservices/FunnelStep.h"

#include <optional>
#include <string_view>

namespace Game
{

namespace Funnel
{

inline constexpr int Version = 3; // Of the list of steps.

std::string_view StepName(FunnelStep step);

enum class LevelMoment
{
    Load,
    Begin,
    End
};
// For the levels of the guided matches. The part is how far the player was before the match, the round counts from 0.
std::optional<FunnelStep> StepOfLevel(LevelMoment moment, int nufPart, int round);

} // namespace Funnel

} // namespace Game
