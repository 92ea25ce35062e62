#include "services/backend/calls/Matches.h"

#include "engine/json/JSON.h"
#include "services/backend/server/Ids.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;
using Orvane::Error;

namespace
{

constexpr std::int64_t PointsToWin = 10;
constexpr Time TimeToPlay = 24 * 60 * 60;
constexpr Time TimeBetweenMatches = 24 * 60 * 60; // Of the same two.
constexpr std::int64_t MostNeighbours = 100;      // That are looked at for opponents.

} // namespace

Matches::Matches(Database& database, Leaderboards& leaderboards, Routes& routes)
    : m_database(database),
      m_leaderboards(leaderboards)
{
    database.Execute("CREATE TABLE IF NOT EXISTS matches ("
                     "id TEXT PRIMARY KEY,"
                     "user INTEGER NOT NULL,"
                     "opponent INTEGER NOT NULL,"
                     "board TEXT NOT NULL,"
                     "partition INTEGER NOT NULL,"
                     "valid_until INTEGER NOT NULL) WITHOUT ROWID");
    database.Execute("CREATE UNIQUE INDEX IF NOT EXISTS match_of_pair ON matches (user, opponent, board)");
    database.Execute("CREATE INDEX IF NOT EXISTS matches_by_end ON matches (valid_until)");
    database.Execute("CREATE TABLE IF NOT EXISTS match_results ("
                     "user INTEGER, board TEXT, opponent INTEGER,"
                     "time INTEGER NOT NULL,"
                     "PRIMARY KEY (user, board, opponent)) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS match_results_by_age ON match_results (time)");
    routes.Add("/match_making/v1/find_matches", Access::Players, this, &Matches::FindOpponents);
    routes.Add("/match_making/v1/find_match_with_users", Access::Players, this, &Matches::FindWithUsers);
    routes.Add("/match_making/v1/refresh_matches", Access::Players, this, &Matches::Refresh);
    routes.Add("/match_making/v1/submit_result", Access::Players, this, &Matches::SubmitResult);
}

int Matches::Tidy(Time now, int most)
{
    const int dropped = m_database.Execute("DELETE FROM matches WHERE valid_until < ? LIMIT ?", now, most);
    return dropped + m_database.Execute(
                         "DELETE FROM match_results WHERE time <= ? LIMIT ?", now - TimeBetweenMatches, most - dropped);
}

Leaderboards::Table Matches::TableOf(const Call& call)
{
    const Leaderboards::Board* board = m_leaderboards.Find(call.Get<std::string>("lb_name"));
    if (!board)
        throw Refusal(Error::MatchInvalidLeaderboard, "There is no such leaderboard");
    return m_leaderboards.TableOf(*board, call, call.m_arguments.Find<std::int64_t>("level"));
}

// Where a match was made, in the season that runs now.
Leaderboards::Table Matches::TableOf(const Match& match, const Call& call)
{
    const Leaderboards::Board* board = m_leaderboards.Find(match.m_board);
    if (!board)
        throw Refusal(Error::MatchInvalidLeaderboard, "The leaderboard is gone");
    return m_leaderboards.TableOf(*board, call, match.m_partition);
}

std::optional<Matches::Match> Matches::Find(const std::string& id)
{
    auto found = m_database.Find<std::int64_t, std::int64_t, std::string, std::int64_t, Time>(
        "SELECT user, opponent, board, partition, valid_until FROM matches WHERE id = ?", id);
    if (!found)
        return std::nullopt;
    auto& [user, opponent, board, partition, validUntil] = *found;
    return Match{id, user, opponent, std::move(board), partition, validUntil};
}

// Opponents whom the user can't play again yet.
std::vector<std::int64_t> Matches::OpponentsOfToday(const Leaderboards::Table& table, const Call& call)
{
    return m_database.List<std::int64_t>(
        "SELECT opponent FROM match_results WHERE user = ? AND board = ? AND time > ?", call.m_user,
        table.m_board.m_name, call.m_time - TimeBetweenMatches);
}

// The players nearest to the caller's own place.
JsonDictionary Matches::FindOpponents(const Call& call)
{
    const Leaderboards::Table table = TableOf(call);
    const std::int64_t count =
        std::clamp<std::int64_t>(call.m_arguments.Get("num_matchups", 5), 1, Limits::MatchesAtOnce);
    std::vector<std::int64_t> others = OpponentsOfToday(table, call);
    others.push_back(call.m_user);
    std::vector<Leaderboards::Entry> opponents =
        m_leaderboards.ListAround(table, call.m_user, std::min(count + std::ssize(others), MostNeighbours));
    const auto found = std::ranges::find(opponents, call.m_user, &Leaderboards::Entry::m_user);
    const auto own = found != opponents.end() ? std::optional(*found) : std::nullopt;
    const std::int64_t rank = own ? own->m_rank : 1;
    std::erase_if(opponents, [&](const auto& entry) { return std::ranges::count(others, entry.m_user) > 0; });
    std::ranges::stable_sort(opponents, {}, [rank](const auto& entry) { return std::abs(entry.m_rank - rank); });
    opponents.resize(std::min(opponents.size(), std::size_t(count)));
    return Reply(table, opponents, own, call);
}

JsonDictionary Matches::FindWithUsers(const Call& call)
{
    const Leaderboards::Table table = TableOf(call);
    const JsonValue ids = Engine::JSON::Parse(call.Get<std::string>("opponent_ids"));
    if (!ids.As<JsonList>())
        throw Refusal(Error::MatchInvalidOpponent, "The opponents are no list");
    const std::vector<std::int64_t> ofToday = OpponentsOfToday(table, call);
    std::vector<Leaderboards::Entry> opponents;
    for (const auto user : Distinct<std::int64_t>(*ids.As<JsonList>(), Limits::MatchesAtOnce))
    {
        const auto entry = user != call.m_user ? m_leaderboards.Find(table, user) : std::nullopt;
        if (!entry)
            throw Refusal(Error::MatchInvalidOpponent, "An opponent is not on the leaderboard");
        if (std::ranges::count(ofToday, user) == 0)
            opponents.push_back(*entry);
    }
    return Reply(table, opponents, m_leaderboards.Find(table, call.m_user), call);
}

// The oldest matches go. Whoever has looked for so many since won't play them.
void Matches::MakeRoom(std::int64_t user, std::int64_t count)
{
    const auto open = *m_database.Find<std::int64_t>("SELECT count(*) FROM matches WHERE user = ?", user);
    if (open + count > Limits::Matches)
        m_database.Execute(
            "DELETE FROM matches WHERE id IN (SELECT id FROM matches WHERE user = ? ORDER BY valid_until LIMIT ?)",
            user, open + count - Limits::Matches);
}

JsonDictionary Matches::Reply(
    const Leaderboards::Table& table, const std::vector<Leaderboards::Entry>& opponents,
    const std::optional<Leaderboards::Entry>& own, const Call& call)
{
    MakeRoom(call.m_user, std::ssize(opponents));
    JsonList matches;
    for (const Leaderboards::Entry& opponent : opponents)
    {
        Match match{MakeId(),
                    call.m_user,
                    opponent.m_user,
                    table.m_board.m_name,
                    table.m_ranking.m_partition,
                    call.m_time + TimeToPlay};
        // A match that is open already goes on.
        match.m_id = *m_database.Find<std::string>(
            "INSERT INTO matches (id, user, opponent, board, partition, valid_until) VALUES (?, ?, ?, ?, ?, ?)"
            "ON CONFLICT DO UPDATE SET partition = excluded.partition, valid_until = excluded.valid_until RETURNING id",
            match.m_id, match.m_user, match.m_opponent, match.m_board, match.m_partition, match.m_validUntil);
        matches.push_back(Describe(table, match, opponent, call));
    }
    return {
        {"matches", matches},
        {"user", own ? m_leaderboards.Describe(table, *own, call) : JsonDictionary{{"score", 0}}}};
}

JsonDictionary Matches::Describe(
    const Leaderboards::Table& table, const Match& match, const Leaderboards::Entry& opponent, const Call& call)
{
    JsonDictionary described = m_leaderboards.Describe(table, opponent, call);
    described["match_id"] = match.m_id;
    described["lb_name"] = table.m_board.m_name;
    described["points_win"] = PointsToWin;
    described["valid_until"] = match.m_validUntil;
    return described;
}

JsonDictionary Matches::Refresh(const Call& call)
{
    JsonList matches;
    for (const std::string& id : Distinct<std::string>(call.Get<JsonList>("match_ids")))
    {
        const std::optional<Match> match = Find(id);
        if (!match || match->m_user != call.m_user)
            continue;
        const Leaderboards::Table table = TableOf(*match, call);
        if (const auto opponent = m_leaderboards.Find(table, match->m_opponent))
            matches.push_back(Describe(table, *match, *opponent, call));
    }
    return {{"matches", matches}};
}

JsonDictionary Matches::SubmitResult(const Call& call)
{
    const std::optional<Match> match = Find(call.Get<std::string>("match_id"));
    const auto result = call.Get<std::int64_t>("result");
    if (!match || match->m_validUntil < call.m_time)
        throw Refusal(Error::MatchInvalidMatch, "There is no such match any more");
    if (match->m_user != call.m_user)
        throw Refusal(Error::MatchIncorrectHost, "The match is another player's");
    if (result < -1 || result > 1)
        throw Refusal(Error::MatchInvalidResult, "The result is neither -1, 0 nor 1");

    const Leaderboards::Table table = TableOf(*match, call);
    const auto scoreOf = [&](std::int64_t user)
    {
        const auto entry = m_leaderboards.Find(table, user);
        return entry ? entry->m_score : 0;
    };
    const auto rankOf = [&](std::int64_t user)
    {
        const auto entry = m_leaderboards.Find(table, user);
        return entry ? entry->m_rank : 0;
    };

    // Nobody can lose more than there is.
    const std::int64_t own = scoreOf(call.m_user);
    const std::int64_t others = scoreOf(match->m_opponent);
    const std::int64_t moved = result * std::clamp<std::int64_t>(result > 0 ? others : own, 0, PointsToWin);
    const std::int64_t rankBefore = rankOf(call.m_user);
    if (moved != 0)
    {
        m_leaderboards.SetScore(table, call.m_user, own + moved, call.m_time);
        m_leaderboards.SetScore(table, match->m_opponent, others - moved, call.m_time);
    }
    m_database.Execute("DELETE FROM matches WHERE id = ?", match->m_id);
    m_database.Execute(
        "INSERT OR REPLACE INTO match_results (user, board, opponent, time) VALUES (?, ?, ?, ?)", match->m_user,
        match->m_board, match->m_opponent, call.m_time);

    JsonDictionary reply{
        {"user_rank_before", rankBefore},
        {"user_rank_after", rankOf(call.m_user)},
        {"user_points_won", moved},
        {"opp_points_stolen", moved}};
    if (const std::int64_t count = call.m_arguments.Get("num_lb_results", 0); count > 0)
        reply["leaderboard_data"] = m_leaderboards.DescribeLeaders(table, count, call);
    return reply;
}

} // namespace Backend
