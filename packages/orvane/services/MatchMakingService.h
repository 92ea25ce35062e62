#pragma once

#include "packages/orvane/services/LeaderboardService.h"
#include "packages/orvane/users/PublicUserStateService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Orvane::MatchMaking
{

struct FindOptions
{
    std::optional<std::int32_t> m_partition = {};
    bool m_withPublicUserState = false;
    bool m_withPublicUserStorage = false;

    // Not against chosen opponents.
    std::optional<std::int32_t> m_numMatchups = {};
    std::optional<std::int64_t> m_scoreOverride = {};
};

// Matches against the standing of another player, who needs not be there: the winner takes points from the loser's
// place on the leaderboard.
class MatchMakingService : public AUserBasedService
{
public:
    using UserScore = Leaderboard::UserScore;

    enum class SubmitResultType : std::int32_t
    {
        Loss = -1,
        Draw = 0,
        Win = 1
    };

    struct Match
    {
        // What doesn't come again stays.
        void Load(const Engine::JsonDictionary& data);
        Engine::DateTime ExpiryDate() const;

        std::string m_leaderboardName;
        std::string m_matchId;
        std::int32_t m_pointsToWin = 0;
        std::int64_t m_expiryTimeStamp = 0; // Seconds since 1970.
        std::optional<UserScore> m_opponent;
    };

    struct FindMatchesResult : GenericResult
    {
        std::vector<Match> m_matches;
        std::optional<UserScore> m_userScore; // The player's own.
    };

    struct RefreshMatchResult : GenericResult
    {
        std::vector<Match> m_matches;
    };

    struct LeaderboardData
    {
        std::vector<UserScore> m_scores;
        Leaderboard::LeaderboardInfo m_meta;
    };
    struct SubmitScoreResult : GenericResult
    {
        std::int32_t m_rankBefore = 0;
        std::int32_t m_rankAfter = 0;
        std::int32_t m_userPointsWon = 0;
        std::int32_t m_opponentPointsStolen = 0;
        std::optional<LeaderboardData> m_leaderboard;
    };

    MatchMakingService() : AUserBasedService("match_making", "v1") {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    Engine::Task<FindMatchesResult> FindMatches(std::string leaderboardName, FindOptions options = {});
    Engine::Task<FindMatchesResult> FindMatchesWithUsers(
        std::string leaderboardName, std::vector<std::int64_t> opponentUserIds, FindOptions options = {});

    // Ends with the same matches, as they are now; after a failure, as they were.
    Engine::Task<RefreshMatchResult> RefreshMatches(std::vector<Match> matches);

    // With so many rows of the leaderboard.
    Engine::Task<SubmitScoreResult>
    SubmitResult(std::string matchId, SubmitResultType result, std::int32_t totalLeaderboardRows = 0);

private:
    Engine::Task<FindMatchesResult> Find(std::string_view subPath, Engine::JsonDictionary arguments);
    std::optional<UserScore> ReadOwnScore(const Engine::JsonDictionary& data) const;

    const PublicUserStateService* m_publicUserState = nullptr;
    const PublicUserStorageService* m_publicUserStorage = nullptr;
};

} // namespace Orvane::MatchMaking
