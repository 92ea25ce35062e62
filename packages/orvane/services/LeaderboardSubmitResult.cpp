/*
 * Turns the reply to a submitted score into a list of submissions plus an error, where a failed
 * request keeps its own status and a malformed success gets the bad-data one.
 */
#include "packages/orvane/services/LeaderboardSubmitResult.h"

#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

LeaderboardSubmitResult::LeaderboardSubmitResult(const Response& response)
{
    const ResponseStatus badData{
        .m_responseErrorCode = Error::Unknown,
        .m_errorType = ResponseErrorType::ResponseError,
        .m_description = "Bad Data on Leaderboard Response!"};
    const auto* submissions = response.Find<Engine::JsonList>("submissions");
    if (!submissions)
        m_error = response.IsSuccessful() ? badData : response.Status().value_or(badData);
    for (const Engine::JsonDictionary* data : Helpers::ObjectsIn(submissions))
    {
        const auto* name = data->Find<std::string>("name");
        const auto rank = data->Find<std::int64_t>("rank");
        const auto isHighScore = data->Find<bool>("highscore");
        const auto score = data->Find<std::int64_t>("score");
        if (name && rank && isHighScore && score)
            m_submissions.push_back({*name, *isHighScore, *rank, *score, data->Find<std::int32_t>("partition")});
    }
    // Unreadable entries don't discard the rest: with three listed and two readable, both are kept
    // and m_error is set as well, so an error doesn't mean an empty list.
    if (submissions && m_submissions.size() < submissions->size())
        m_error = badData;
}

} // namespace Orvane
