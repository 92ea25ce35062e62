#pragma once

#include "services/backend/calls/Leaderboards.h"

namespace Backend
{

// Matches that one player plays alone against another's place on a leaderboard. Their results move points between the
// two. One match at a time is open against the same opponent, and the next can be found a day after its result, so that
// nobody takes all that another has.
class Matches
{
public:
    Matches(Database& database, Leaderboards& leaderboards, Routes& routes);

    // Drops some matches that can't be played any more, and results of earlier days. Returns how many.
    int Tidy(Time now, int most);

private:
    struct Match
    {
        std::string m_id;
        std::int64_t m_user;
        std::int64_t m_opponent;
        std::string m_board;
        std::int64_t m_partition;
        Time m_validUntil;
    };

    Engine::JsonDictionary FindOpponents(const Call& call);
    Engine::JsonDictionary FindWithUsers(const Call& call);
    Engine::JsonDictionary Refresh(const Call& call);
    Engine::JsonDictionary SubmitResult(const Call& call);

    std::optional<Match> Find(const std::string& id);
    std::vector<std::int64_t> OpponentsOfToday(const Leaderboards::Table& table, const Call& call);
    Leaderboards::Table TableOf(const Call& call);
    Leaderboards::Table TableOf(const Match& match, const Call& call);
    void MakeRoom(std::int64_t user, std::int64_t count);
    Engine::JsonDictionary Reply(
        const Leaderboards::Table& table, const std::vector<Leaderboards::Entry>& opponents,
        const std::optional<Leaderboards::Entry>& own, const Call& call);
    Engine::JsonDictionary Describe(
        const Leaderboards::Table& table, const Match& match, const Leaderboards::Entry& opponent, const Call& call);

    Database& m_database;
    Leaderboards& m_leaderboards;
};

} // namespace Backend
