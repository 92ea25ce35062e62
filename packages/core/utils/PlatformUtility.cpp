/*
 * Writes a set of platform bits as a list of names.
 */
#include "packages/core/utils/PlatformUtility.h"

namespace Core::PlatformUtility
{

std::string ToString(Platform target)
{
    // In the order of the enum's bits, since bit i picks Names[i]: 5 is 1 + 4 and gives "Android,
    // XBoxOne". Bits past the ninth add nothing.
    static constexpr const char* Names[TotalPlatformCount] = {"Android", "iOS",  "XBoxOne", "PS4",       "PC",
                                                              "Switch",  "tvOS", "PS5",     "XBoxSeries"};
    if (target == Platform::Unknown)
        return "Unknown";
    std::string text;
    for (int i = 0; i < TotalPlatformCount; ++i)
        if (int(target) & 1 << i)
            text.append(text.empty() ? "" : ", ").append(Names[i]);
    return text;
}

} // namespace Core::PlatformUtility
