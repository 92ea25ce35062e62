#pragma once

#include "engine/objects/Archive.h"
#include "engine/time/DateTime.h"
#include "packages/orvane/services/LeaderboardSubmitResult.h"
#include "packages/orvane/users/AUserBasedService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

namespace Leaderboard
{

// Which places of a leaderboard one wants to see.
enum class ScoreRequestType
{
    AroundMe,
    Leaders,
    TopRanks,
    User,
    UserAndFriend,
    LeadersAndAroundMe, // These two since version 2.
    TopRanksAndAroundMe
};

// Of what the size is asked for.
enum class LeaderboardSizeType
{
    None,
    Full,
    SubPartition
};

struct UserScore
{
    std::int64_t m_userId = 0;
    std::string m_userAlias;
    std::int64_t m_score = 0;
    std::optional<std::int32_t> m_rank;
    std::optional<std::int32_t> m_partition;
    std::optional<std::int32_t> m_subPartition;
    std::string m_publicUserState;
    std::string m_publicUserStorage;
    std::string m_scoreMetadata;

    void Visit(Engine::Archive& archive);
};
// Unreadable entries are logged and left out.
std::vector<UserScore> ReadScores(const Engine::JsonList* list);

struct LeaderboardInfo
{
    std::optional<std::int32_t> m_resetSeconds;
    std::optional<Engine::DateTime> m_resetUtcTime;
    std::optional<std::int32_t> m_numPartition;
    std::optional<std::int32_t> m_leaderboardSize;

    void Visit(Engine::Archive& archive);
};

struct GetScoresResult
{
    std::vector<UserScore> m_scores;
    std::vector<UserScore> m_aroundMeScores; // Where both were asked for.
    LeaderboardInfo m_leaderboardInfo;
};

struct SubmissionResult
{
    std::string m_leaderboardName;
    std::int32_t m_rank = 0;
    bool m_isHighScore = false;
    std::int64_t m_score = 0;
    std::optional<std::int32_t> m_partition;
    std::optional<std::int32_t> m_subPartition;

    void Visit(Engine::Archive& archive);
};

// A leaderboard has a name, or belongs to a limited-time event. Static ones don't start anew, and may have partitions.
struct LeaderboardId
{
    std::string m_name = {};
    std::optional<std::int32_t> m_eventId = {};
    bool m_isStatic = false;
};

struct ScoresQuery
{
    ScoreRequestType m_type = ScoreRequestType::AroundMe;
    std::optional<std::int32_t> m_rankPartition = {};
    bool m_withPublicState = false;
    bool m_withScoreMeta = true;
    bool m_withUserPartition = true;
    std::int32_t m_numResults = 32;
    LeaderboardSizeType m_leaderboardSizeType = LeaderboardSizeType::None;
};

// What the versions share. Without a signed-in user or a leaderboard, and whenever the back-end refuses, the result is
// none.
class ALeaderboardService : public AUserBasedService
{
public:
    Engine::Task<std::optional<SubmissionResult>> Submit(
        LeaderboardId leaderboard, std::int64_t score, std::string scoreMeta = {}, std::optional<int> partition = {});
    Engine::Task<std::optional<GetScoresResult>> GetScores(LeaderboardId leaderboard, ScoresQuery query);

protected:
    explicit ALeaderboardService(std::string_view version) : AUserBasedService("leaderboard"), m_version(version) {}

private:
    bool VerifyRequest(const LeaderboardId& leaderboard) const;
    std::string PathOf(const LeaderboardId& leaderboard, std::string_view operation) const;

    std::string_view m_version;
};

class LeaderboardService : public ALeaderboardService
{
public:
    LeaderboardService() : ALeaderboardService("v2") {}
};

} // namespace Leaderboard

namespace Deprecated::V1_1
{

class LeaderboardService : public Leaderboard::ALeaderboardService
{
public:
    LeaderboardService() : ALeaderboardService("v1") {}
};

} // namespace Deprecated::V1_1

namespace Deprecated::V1
{

struct ReadOptions
{
    bool m_withPublicUserState = false;
    bool m_withScoreMetadata = false;
    bool m_forceRetreiveUserPartition = false; // Not for chosen ranks.
};

// The first version, with answers of its own.
class LeaderboardService : public AUserBasedService
{
public:
    enum class ScoreRequestType
    {
        All,
        UserAndFriends,
        TopScores
    };

    struct LeaderboardScore
    {
        std::int64_t m_userId = 0;
        std::int64_t m_score = 0;
        std::int64_t m_rank = 0;
        std::string m_alias;
        std::string m_publicUserState;
        std::optional<std::int32_t> m_partition;
        std::string m_scoreMetaData;
    };

    struct LeaderboardReadResult
    {
        bool IsExpired() const { return m_resetTime && m_resetSeconds <= 0; }

        std::vector<LeaderboardScore> m_scores;
        std::optional<Engine::DateTime> m_resetTime; // In UTC.
        std::int64_t m_resetSeconds = 0;
        std::optional<std::int32_t> m_numPartitions;
        std::optional<std::int32_t> m_userPartition;
    };

    // None while nobody is signed in.
    Engine::Task<std::optional<LeaderboardSubmitResult>>
    PostScore(std::int64_t score, std::string leaderboardName, std::string scoreMetaData = {});

    // None also when the back-end refuses.
    Engine::Task<std::optional<LeaderboardReadResult>> RequestLeaderboard(
        ScoreRequestType type, std::string leaderboardName, std::int32_t maxResults, ReadOptions options = {});
    Engine::Task<std::optional<LeaderboardReadResult>> RequestLeaderboardRanks(
        std::vector<std::int32_t> ranksToRequest, std::string leaderboardName, ReadOptions options = {});

private:
    Engine::Task<std::optional<LeaderboardReadResult>> Read(Engine::JsonDictionary request);
};

} // namespace Deprecated::V1

} // namespace Orvane
