#pragma once

#include <string>

// The platforms that content may be meant for, as a set of bits.
namespace Core::PlatformUtility
{

enum class Platform : int
{
    Unknown = 0,
    Android = 1,
    iOS = 2,
    XBoxOne = 4,
    PS4 = 8,
    PC = 16,
    Switch = 32,
    tvOS = 64,
    PS5 = 128,
    XBoxSeries = 256,
    Everything = -1
};

inline constexpr int TotalPlatformCount = 9;
inline constexpr int AllPlatforms = (1 << TotalPlatformCount) - 1;

constexpr Platform operator|(Platform a, Platform b)
{
    return Platform(int(a) | int(b));
}

constexpr Platform GetActivePlatform()
{
    return Platform::Android;
}
constexpr bool IsValidForActivePlatform(Platform target)
{
    return (int(target) & int(GetActivePlatform())) != 0;
}
constexpr bool IsAllPlatform(Platform target)
{
    return (int(target) & AllPlatforms) == AllPlatforms;
}
constexpr bool IsNoPlatform(Platform target)
{
    return (int(target) & AllPlatforms) == 0;
}

// The names of the set platforms, such as "Android, iOS".
std::string ToString(Platform target);

} // namespace Core::PlatformUtility
