#pragma once

#include <cstdlib>
#include <numeric>
#include <string>
#include <vector>

namespace Tests
{

// For random tests, whose failures name their seed: "7" or "1-300", of an environment variable.
inline std::vector<int> WantedSeeds(const char* variable, const std::string& otherwise)
{
    const char* wanted = std::getenv(variable);
    const std::string range = wanted ? wanted : otherwise;
    const int first = std::stoi(range);
    const int last = range.find('-') == range.npos ? first : std::stoi(range.substr(range.find('-') + 1));
    std::vector<int> seeds(std::size_t(last - first + 1));
    std::iota(seeds.begin(), seeds.end(), first);
    return seeds;
}

} // namespace Tests
