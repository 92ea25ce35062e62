/*
 * Sends scores to the back-end and reads leaderboards from it, in two request formats that live
 * side by side. In the Leaderboard half, Submit and GetScores first pass VerifyRequest, then
 * gather arguments in a dictionary, take their path from PathOf and turn the JSON reply into
 * records through the Visit methods. The Deprecated::V1 half has fixed paths and result types of
 * its own, and both its reading methods end in Read. Nothing read is kept in the services, so a
 * caller who needs a result again has to ask again.
 */
#include "packages/orvane/services/LeaderboardService.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"
#include "packages/orvane/core/Records.h"

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::Task;

// ---- The current version, and the one before -----------------------------------------------------------------------

namespace Leaderboard
{

namespace
{

// Indexed by ScoreRequestType, so the order has to follow the enum: TopRanks is 2 and picks
// "ranks". A new enumerator needs its entry at the same position, or GetScores sends the wrong
// type or reads past the end.
constexpr std::string_view RequestTypes[] = {
    "all", "all_top", "ranks", "user", "user_and_friends", "all_top_with_user", "ranks_with_user"};

} // namespace

// Only user id, alias and score are required. Rank and both partitions are optionals, so callers
// have to test them before use.
void UserScore::Visit(Engine::Archive& archive)
{
    archive.Require("user_id", m_userId);
    archive.Require("alias", m_userAlias);
    archive.Require("score", m_score);
    VisitOptional(archive, "rank", m_rank);
    VisitOptional(archive, "partition", m_partition);
    VisitOptional(archive, "sub_partition", m_subPartition);
    archive.Field("public_state", m_publicUserState);
    archive.Field("public_user_storage", m_publicUserStorage);
    archive.Field("score_metadata", m_scoreMetadata);
}

// GetScores passes the outcome of a lookup straight in, so list is null when the reply has no
// user_scores. A bad entry costs only itself: of three with one unreadable, two come back.
std::vector<UserScore> ReadScores(const JsonList* list)
{
    std::vector<UserScore> scores;
    for (const JsonDictionary* data : Helpers::ObjectsIn(list))
        if (const auto score = ReadRecord<UserScore>(*data, "Can't read a score."))
            scores.push_back(*score);
    return scores;
}

void LeaderboardInfo::Visit(Engine::Archive& archive)
{
    VisitOptional(archive, "reset_seconds", m_resetSeconds);
    VisitOptional(archive, "reset_time", m_resetUtcTime);
    VisitOptional(archive, "num_partition", m_numPartition);
    VisitOptional(archive, "leaderboard_size", m_leaderboardSize);
}

void SubmissionResult::Visit(Engine::Archive& archive)
{
    archive.Require("name", m_leaderboardName);
    archive.Require("rank", m_rank);
    archive.Require("highscore", m_isHighScore);
    archive.Require("score", m_score);
    VisitOptional(archive, "partition", m_partition);
    VisitOptional(archive, "sub_partition", m_subPartition);
}

// Sign-in is tested first, so a signed-out call without a leaderboard logs only the sign-in error.
// An event id counts as given once it is set, whatever its value, so 0 passes.
bool ALeaderboardService::VerifyRequest(const LeaderboardId& leaderboard) const
{
    if (!IsSignedIn())
    {
        // There may be no current user at all; this default one then gives the log line an id and
        // an alias to print.
        const User nobody;
        const User& user = CurrentUser() ? *CurrentUser() : nobody;
        Core::Log::Error(
            LogID::ORVANE, "User not authenticated. Orvane ID={0}, alias={1}.", user.m_orvaneId, user.m_alias);
        return false;
    }
    const bool isGiven = !leaderboard.m_name.empty() || leaderboard.m_eventId;
    if (!isGiven)
        Core::Log::Error(LogID::ORVANE, "Learderboard name nor event ID given.");
    return isGiven;
}

// Those of events stayed with the first version.
std::string ALeaderboardService::PathOf(const LeaderboardId& leaderboard, std::string_view operation) const
{
    // A v2 service asked for "get" yields "v2/score/get" for a plain name and
    // "v2/static/score/get" for a static board. With an event id set it becomes "v1/score/get",
    // even if a name is given too.
    std::string path(leaderboard.m_eventId ? "v1" : m_version);
    path += leaderboard.m_isStatic ? "/static/score/" : "/score/";
    return path.append(operation);
}

Task<std::optional<SubmissionResult>> ALeaderboardService::Submit(
    LeaderboardId leaderboard, std::int64_t score, std::string scoreMeta, std::optional<int> partition)
{
    if (!VerifyRequest(leaderboard))
        co_return std::nullopt;
    // When both a name and an event id are given, both are sent. What the caller left unset gets
    // no key in the request.
    JsonDictionary arguments{{"score", score}};
    if (!leaderboard.m_name.empty())
        arguments["lb_name"] = leaderboard.m_name;
    if (leaderboard.m_eventId)
        arguments["event_id"] = *leaderboard.m_eventId;
    if (partition)
        arguments["partition"] = *partition;
    if (!scoreMeta.empty())
        arguments["score_metadata"] = std::move(scoreMeta);

    const Response response = co_await Post(PathOf(leaderboard, "submit"), Request::RequireAuth, std::move(arguments));
    // These pointers lead into response, which has to outlive them. A reply without a submission
    // object ends as none; of several, only the first is read.
    const auto submissions = Helpers::ObjectsIn(response.Find<JsonList>("submissions"));
    if (submissions.empty())
        co_return std::nullopt;
    co_return ReadRecord<SubmissionResult>(*submissions.front(), "Can't read a submission.");
}

Task<std::optional<GetScoresResult>> ALeaderboardService::GetScores(LeaderboardId leaderboard, ScoresQuery query)
{
    if (!VerifyRequest(leaderboard))
        co_return std::nullopt;
    JsonDictionary arguments{{"lb_type", RequestTypes[std::size_t(query.m_type)]}};
    if (!leaderboard.m_name.empty())
        arguments["lb_name"] = leaderboard.m_name;
    if (query.m_leaderboardSizeType != LeaderboardSizeType::None)
        arguments["leaderboard_size"] = query.m_leaderboardSizeType == LeaderboardSizeType::Full ? "full" : "";
    if (leaderboard.m_eventId)
        arguments["event_id"] = *leaderboard.m_eventId;
    if (query.m_rankPartition)
        arguments["ranks_partition"] = *query.m_rankPartition;
    // These four go out even when false or unchanged, so the defaults of ScoresQuery matter: an
    // untouched query asks for 32 results with metadata and partition data, but without public
    // state.
    arguments["with_public_user_state"] = query.m_withPublicState;
    arguments["score_metadata"] = query.m_withScoreMeta;
    arguments["force_get_partition_data"] = query.m_withUserPartition;
    arguments["limit_results"] = query.m_numResults;

    const Response response = co_await Post(PathOf(leaderboard, "get"), Request::RequireAuth, std::move(arguments));
    const auto* scores = response.Find<JsonList>("scores");
    const auto* meta = response.Find<JsonDictionary>("meta");
    // A result needs both of these, while user_scores may be missing and then adds nothing.
    if (!scores || !meta)
        co_return std::nullopt;
    // An unreadable meta costs only the info: the scores are still returned, beside a
    // LeaderboardInfo whose fields are all empty.
    co_return GetScoresResult{
        ReadScores(scores), ReadScores(response.Find<JsonList>("user_scores")),
        ReadRecord<LeaderboardInfo>(*meta, "Can't read about a leaderboard.").value_or(LeaderboardInfo())};
}

} // namespace Leaderboard

// ---- The first version ---------------------------------------------------------------------------------------------

namespace Deprecated::V1
{

namespace
{

// Follows the order of this version's own ScoreRequestType, not the newer enum: 1 is
// "user_and_friends" here, but "all_top" in the table above.
constexpr std::string_view RequestTypes[] = {"all", "user_and_friends", "all_top"};

// Unlike in UserScore, the rank is required here too. An entry that lacks one of the four is
// dropped by Read without a log line.
std::optional<LeaderboardService::LeaderboardScore> ReadScore(const JsonDictionary& data)
{
    const auto userId = data.Find<std::int64_t>("user_id");
    const auto score = data.Find<std::int64_t>("score");
    const auto rank = data.Find<std::int64_t>("rank");
    const auto* alias = data.Find<std::string>("alias");
    if (!userId || !score || !rank || !alias)
        return std::nullopt;
    return LeaderboardService::LeaderboardScore{
        *userId,
        *score,
        *rank,
        *alias,
        data.Get<std::string>("public_state"),
        data.Find<std::int32_t>("partition"),
        data.Get<std::string>("score_metadata")};
}

} // namespace

// A refusal still gives a result, with the reason in its m_error. Callers have to look there, as
// none only tells that nobody was signed in.
Task<std::optional<LeaderboardSubmitResult>>
LeaderboardService::PostScore(std::int64_t score, std::string leaderboardName, std::string scoreMetaData)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    JsonDictionary submission{{"name", std::move(leaderboardName)}, {"score", score}};
    if (!scoreMetaData.empty())
        submission["score_metadata"] = std::move(scoreMetaData);
    const Response response =
        co_await Post("/leaderboards/post", Request::RequireAuth, {{"leaderboards", std::move(submission)}});
    co_return LeaderboardSubmitResult(response);
}

// Not a coroutine itself: it builds the request at once and hands it to Read, which does the
// sign-in check. The cast type indexes RequestTypes, so it must be a real enumerator.
Task<std::optional<LeaderboardService::LeaderboardReadResult>> LeaderboardService::RequestLeaderboard(
    ScoreRequestType type, std::string leaderboardName, std::int32_t maxResults, ReadOptions options)
{
    return Read(
        {{"name", std::move(leaderboardName)},
         {"type", RequestTypes[std::size_t(type)]},
         {"max_results", maxResults},
         {"with_states", options.m_withPublicUserState},
         {"force_get_partition", options.m_forceRetreiveUserPartition},
         {"score_metadata", options.m_withScoreMetadata}});
}

// Sends neither a result limit nor force_get_partition, so m_forceRetreiveUserPartition has no
// effect on this call.
Task<std::optional<LeaderboardService::LeaderboardReadResult>> LeaderboardService::RequestLeaderboardRanks(
    std::vector<std::int32_t> ranksToRequest, std::string leaderboardName, ReadOptions options)
{
    return Read(
        {{"name", std::move(leaderboardName)},
         {"type", "ranks"},
         {"with_states", options.m_withPublicUserState},
         {"score_metadata", options.m_withScoreMetadata},
         {"ranks", ranksToRequest}});
}

Task<std::optional<LeaderboardService::LeaderboardReadResult>> LeaderboardService::Read(JsonDictionary request)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    const Response response =
        co_await Post("/leaderboards/get", Request::RequireAuth, {{"leaderboards", std::move(request)}});
    // Only a reply without data ends as none. Data without a "leaderboard" list still gives a
    // result, just with no scores.
    if (!response.Data())
        co_return std::nullopt;

    LeaderboardReadResult result;
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<JsonList>("leaderboard")))
        if (const auto score = ReadScore(*data))
            result.m_scores.push_back(*score);
    if (const auto* meta = response.Find<JsonDictionary>("meta"))
    {
        const auto* resetTime = meta->Find<std::string>("reset_time");
        const auto resetSeconds = meta->Find<double>("reset_seconds");
        // Time and seconds are taken together or not at all, since IsExpired needs both: seconds
        // default to 0, which alone would look expired. The cast drops fractions, so 59.9 becomes
        // 59 and 0.5 becomes 0. The value is as of the reply and doesn't count down.
        if (resetTime && resetSeconds)
        {
            result.m_resetTime = Engine::DateTime::Parse(*resetTime);
            result.m_resetSeconds = std::int64_t(*resetSeconds);
        }
        result.m_numPartitions = meta->Find<std::int32_t>("num_partition");
    }
    result.m_userPartition = response.Find<std::int32_t>("user_partition");
    co_return result;
}

} // namespace Deprecated::V1

} // namespace Orvane
