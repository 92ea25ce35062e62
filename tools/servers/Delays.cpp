#include "tools/servers/Delays.h"

#include "engine/text/Format.h"

#include <algorithm>

namespace Tools
{

std::string DescribeDelays(std::vector<std::chrono::nanoseconds> delays)
{
    std::ranges::sort(delays);
    const auto percentile = [&delays](double part)
    {
        const std::size_t place = std::size_t(part * double(delays.size() - 1));
        return std::chrono::duration<double, std::milli>(delays.at(place)).count();
    };
    return Engine::Format(
        "{0:F2} ms median, {1:F2} ms 99%, {2:F2} ms 99.9%, {3:F2} ms worst", percentile(0.5), percentile(0.99),
        percentile(0.999), percentile(1));
}

} // namespace Tools
