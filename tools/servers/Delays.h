#pragma once

#include <chrono>
#include <string>
#include <vector>

namespace Tools
{

// "0.42 ms median, 1.55 ms 99%, 3.20 ms 99.9%, 4.10 ms worst"
std::string DescribeDelays(std::vector<std::chrono::nanoseconds> delays);

} // namespace Tools
