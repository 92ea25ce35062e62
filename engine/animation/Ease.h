#pragma once

#include "engine/text/EnumNames.h"

namespace Engine
{

// How something gets from its start to its end. In starts gently, Out ends gently.
enum class Ease
{
    Linear = 1,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce
};
constexpr auto EnumNames(Ease)
{
    return NamesBetween<Ease::Linear, Ease::InOutBounce>();
}

// From 0 to 1 as the time does; on the way it may leave that range.
float Evaluate(Ease ease, float time);

} // namespace Engine
