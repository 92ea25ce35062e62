#pragma once

#include "packages/orvane/requests/Response.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

// What a submitted score led to, on each leaderboard that it counts for.
struct LeaderboardSubmitResult
{
    struct Submission
    {
        std::string m_name;
        bool m_isHighScore = false;
        std::int64_t m_rank = 0;
        std::int64_t m_highestScore = 0;
        std::optional<std::int32_t> m_partition;
    };

    explicit LeaderboardSubmitResult(const Response& response);

    std::vector<Submission> m_submissions;
    std::optional<ResponseStatus> m_error; // None when all went well.
};

} // namespace Orvane
