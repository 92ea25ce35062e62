#include "tools/servers/Delays.h"

#include "engine/text/Format.h"

#include <algorithm>

namespace Tools
{

std::chrono::nanoseconds Percentile(std::vector<std::chrono::nanoseconds> delays, double part)
{
    const auto place = delays.begin() + std::ptrdiff_t(part * double(delays.size() - 1));
    std::ranges::nth_element(delays, place);
    return *place;
}

std::string DescribeDelays(const std::vector<std::chrono::nanoseconds>& delays)
{
    const auto percentile = [&delays](double part)
    { return std::chrono::duration<double, std::milli>(Percentile(delays, part)).count(); };
    return Engine::Format(
        "{0:F2} ms median, {1:F2} ms 99%, {2:F2} ms 99.9%, {3:F2} ms worst", percentile(0.5), percentile(0.99),
        percentile(0.999), percentile(1));
}

} // namespace Tools
