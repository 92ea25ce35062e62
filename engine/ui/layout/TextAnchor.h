#pragma once

#include "engine/text/EnumNames.h"

namespace Engine
{

// Where something stands in a larger rectangle: the column is the value modulo 3, the row the value by 3.
enum class TextAnchor
{
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
constexpr auto EnumNames(TextAnchor)
{
    return NamesBetween<TextAnchor::UpperLeft, TextAnchor::LowerRight>();
}

// 0 for the left or upper side, 1 for the right or lower one.
constexpr float FractionOf(TextAnchor anchor, int axis)
{
    return float(axis == 0 ? int(anchor) % 3 : int(anchor) / 3) / 2;
}

} // namespace Engine
