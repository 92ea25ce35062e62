/*
 * Asks the back-end for opponents and reports how matches ended, turning the replies into Match
 * and UserScore values. FindMatches and FindMatchesWithUsers only differ in their arguments; both
 * go through Find, which posts them and reads the reply. Match::Load fills a new match there and
 * updates a held one in RefreshMatches. The player's own score is completed from the signed-in
 * user and the two public state services, which Start looks up.
 */
#include "packages/orvane/services/MatchMakingService.h"

#include "engine/json/JSON.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/Records.h"

#include <algorithm>

namespace Orvane::MatchMaking
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::Task;

// ---- Matches -------------------------------------------------------------------------------------------------------

void MatchMakingService::Match::Load(const JsonDictionary& data)
{
    // The present value is the default of each read, so a reply with just "match_id" and
    // "points_win" 30 changes the points and leaves name and expiry alone.
    m_matchId = data.Get("match_id", m_matchId);
    m_leaderboardName = data.Get("lb_name", m_leaderboardName);
    m_pointsToWin = data.Get("points_win", m_pointsToWin);
    m_expiryTimeStamp = data.Get("valid_until", m_expiryTimeStamp);
    // The opponent's fields lie in the same dictionary as the match's, and "user_id" tells that
    // they are there. Without it the opponent held so far stays.
    if (data.ContainsKey("user_id"))
        m_opponent = ReadRecord<UserScore>(data, "Can't read an opponent.");
}

Engine::DateTime MatchMakingService::Match::ExpiryDate() const
{
    // Worked out at each call, so it follows a later Load. A match that never got "valid_until"
    // still has 0, the start of 1970.
    return Core::ToDateTime(m_expiryTimeStamp);
}

void MatchMakingService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    AUserBasedService::Start(requestManager, serviceManager);
    // Both pointers are null until here; ReadOwnScore copes with that and then leaves the texts as
    // the reply had them.
    m_publicUserState = serviceManager.GetService<PublicUserStateService>();
    m_publicUserStorage = serviceManager.GetService<PublicUserStorageService>();
}

Task<MatchMakingService::FindMatchesResult>
MatchMakingService::FindMatches(std::string leaderboardName, FindOptions options)
{
    JsonDictionary arguments{{"lb_name", std::move(leaderboardName)}};
    // The test is whether a value was given, not whether it is 0: a score override of 0 is sent as
    // "score" 0, while an unset one is left out.
    if (options.m_numMatchups)
        arguments["num_matchups"] = *options.m_numMatchups;
    if (options.m_partition)
        arguments["level"] = *options.m_partition;
    arguments["public_user_state"] = options.m_withPublicUserState;
    arguments["public_user_storage"] = options.m_withPublicUserStorage;
    if (options.m_scoreOverride)
        arguments["score"] = *options.m_scoreOverride;
    return Find("find_matches", std::move(arguments));
}

Task<MatchMakingService::FindMatchesResult> MatchMakingService::FindMatchesWithUsers(
    std::string leaderboardName, std::vector<std::int64_t> opponentUserIds, FindOptions options)
{
    // The ids go in as serialised JSON, not as a list like the "match_ids" of RefreshMatches. Of
    // the options, m_numMatchups and m_scoreOverride aren't read here, so setting them changes
    // nothing.
    JsonDictionary arguments{
        {"lb_name", std::move(leaderboardName)}, {"opponent_ids", Engine::JSON::Serialise(opponentUserIds)}};
    if (options.m_partition)
        arguments["level"] = *options.m_partition;
    arguments["public_user_state"] = options.m_withPublicUserState;
    arguments["public_user_storage"] = options.m_withPublicUserStorage;
    return Find("find_match_with_users", std::move(arguments));
}

Task<MatchMakingService::FindMatchesResult> MatchMakingService::Find(std::string_view subPath, JsonDictionary arguments)
{
    const Response response = co_await Post(subPath, Request::RequireAuth, std::move(arguments));
    // The outcome of the request is taken over first, so a failure still gives a result, with no
    // matches and no score.
    FindMatchesResult result{GenericResult(response), {}, {}};
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<JsonList>("matches")))
        result.m_matches.emplace_back().Load(*data);
    if (const auto* user = response.Find<JsonDictionary>("user"))
        result.m_userScore = ReadOwnScore(*user);
    co_return result;
}

// The back-end leaves out what the player's device knows.
std::optional<MatchMakingService::UserScore> MatchMakingService::ReadOwnScore(const JsonDictionary& data) const
{
    // This runs after the wait for the reply, when the player may have signed out; the lines below
    // need a user.
    if (!CurrentUser())
        return std::nullopt;
    // A copy, because the reply is const and the record needs more than it brings.
    JsonDictionary entry = data;
    entry["user_id"] = CurrentUser()->m_orvaneId;
    entry["alias"] = CurrentUser()->m_alias;
    // A player without a score yet counts as having 0.
    if (!entry.ContainsKey("score"))
        entry["score"] = 0;
    std::optional<UserScore> score = ReadRecord<UserScore>(entry, "Can't read the player's own score.");
    // Fills a text only when the reply left it empty and the service has a state; what the
    // back-end sent wins over the local one.
    const auto fill = [](std::string& text, const APublicUserStateService* service)
    {
        const PublicUserState* state = service ? service->GetCurrentUserState() : nullptr;
        if (text.empty() && state)
            text = state->m_state;
    };
    if (score)
    {
        fill(score->m_publicUserState, m_publicUserState);
        fill(score->m_publicUserStorage, m_publicUserStorage);
    }
    return score;
}

Task<MatchMakingService::RefreshMatchResult> MatchMakingService::RefreshMatches(std::vector<Match> matches)
{
    JsonList ids;
    for (const Match& match : matches)
        ids.push_back(match.m_matchId);
    const Response response = co_await Post("refresh_matches", Request::RequireAuth, {{"match_ids", std::move(ids)}});
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<JsonList>("matches")))
    {
        // Entries are matched by id, not by position. With A, B and C held and a reply of B and X,
        // B is updated, X is dropped, and A and C stay, so count and order don't change.
        const auto match = std::ranges::find(matches, data->Get<std::string>("match_id"), &Match::m_matchId);
        if (match != matches.end())
            match->Load(*data);
    }
    co_return RefreshMatchResult{GenericResult(response), std::move(matches)};
}

// ---- Results -------------------------------------------------------------------------------------------------------

Task<MatchMakingService::SubmitScoreResult>
MatchMakingService::SubmitResult(std::string matchId, SubmitResultType result, std::int32_t totalLeaderboardRows)
{
    const Response response = co_await Post(
        "submit_result", Request::RequireAuth,
        {{"match_id", std::move(matchId)}, {"result", std::int32_t(result)}, {"num_lb_results", totalLeaderboardRows}});
    SubmitScoreResult submitted{GenericResult(response), 0, 0, 0, 0, {}};
    // Without data the ranks and points stay 0, which then says nothing about the player's
    // standing.
    if (!response.Data())
        co_return submitted;
    submitted.m_rankBefore = response.Data()->Get<std::int32_t>("user_rank_before");
    submitted.m_rankAfter = response.Data()->Get<std::int32_t>("user_rank_after");
    submitted.m_userPointsWon = response.Data()->Get<std::int32_t>("user_points_won");
    submitted.m_opponentPointsStolen = response.Data()->Get<std::int32_t>("opp_points_stolen");
    if (const auto* leaderboard = response.Find<JsonDictionary>("leaderboard_data"))
    {
        // The leaderboard must be emplaced before its meta data is assigned below, as that goes
        // through the optional.
        submitted.m_leaderboard.emplace().m_scores =
            Leaderboard::ReadScores(leaderboard->Find<JsonList>("leaderboard"));
        // Unreadable meta data gives a default LeaderboardInfo, and the scores are kept.
        if (const auto* meta = leaderboard->Find<JsonDictionary>("meta"))
            submitted.m_leaderboard->m_meta =
                ReadRecord<Leaderboard::LeaderboardInfo>(*meta, "Can't read about a leaderboard.")
                    .value_or(Leaderboard::LeaderboardInfo());
    }
    co_return submitted;
}

} // namespace Orvane::MatchMaking
