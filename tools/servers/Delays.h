#pragma once

#include <chrono>
#include <string>
#include <vector>

namespace Tools
{

// The delay that such a part of all, such as 0.99, doesn't exceed.
std::chrono::nanoseconds Percentile(std::vector<std::chrono::nanoseconds> delays, double part);

// "0.42 ms median, 1.55 ms 99%, 3.20 ms 99.9%, 4.10 ms worst"
std::string DescribeDelays(const std::vector<std::chrono::nanoseconds>& delays);

} // namespace Tools
