/*
 * Keeps scores in order in SQLite and finds ranks without counting all better scores. A score is
 * stored negated, so ascending order by negative score, since and user runs from the best to the
 * last. That order is cut into groups, each known by where it begins and how many it holds; it
 * reaches to the beginning of the next. Improve, Set and Tidy write only to ranked_scores, and
 * triggers resize, split and merge the groups within the same statement. Readers add up group
 * sizes to get near a place, then walk the index for the rest.
 */
#include "services/backend/calls/Rankings.h"

#include "engine/text/Format.h"

#include <algorithm>

namespace Backend
{

namespace
{

// {0} is the row that has changed.
constexpr std::string_view GroupOf =
    "board = {0}.board AND season = {0}.season AND partition = {0}.partition "
    "AND (negative_score, since, user) = (SELECT negative_score, since, user FROM score_groups "
    "WHERE board = {0}.board AND season = {0}.season AND partition = {0}.partition "
    "AND (negative_score, since, user) {1} ({0}.negative_score, {0}.since, {0}.user) "
    "ORDER BY negative_score DESC, since DESC, user DESC LIMIT 1)";

// Adds or takes one from the group that the row falls into, which is the last one beginning at or
// before it. With groups beginning at -900 and -500, a score of 700 is stored as -700 and belongs
// to the first. The comparison "<=" in GroupOf finds the row's own group; "<" would find one that
// begins strictly earlier, as merging needs.
std::string Resize(std::string_view row, std::string_view change)
{
    return Engine::Format("UPDATE score_groups SET size = size {0} 1 WHERE ", change) +
           Engine::Format(GroupOf, row, "<=") + ";";
}

// The first group of a ranking begins before all scores, and stays.
constexpr std::string_view MakeFirstGroup =
    "INSERT INTO score_groups SELECT new.board, new.season, new.partition, -9223372036854775807, 0, 0, 0 "
    "WHERE NOT EXISTS (SELECT 1 FROM score_groups "
    "WHERE board = new.board AND season = new.season AND partition = new.partition);";

// The triggers name both tables, and later ones build on what earlier ones keep true: the sizes of
// a ranking's groups add up to its number of scores.
void CreateTables(Database& database)
{
    // With the scores' negatives, one index leads from the best to the last, through equal ones too.
    database.Execute("CREATE TABLE IF NOT EXISTS ranked_scores ("
                     "board TEXT, season INTEGER, user INTEGER, partition INTEGER,"
                     "negative_score INTEGER NOT NULL,"
                     "since INTEGER NOT NULL,"
                     "metadata TEXT NOT NULL,"
                     "PRIMARY KEY (board, season, user, partition)) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS scores_in_order "
                     "ON ranked_scores (board, season, partition, negative_score, since, user)");
    // Each by its first place.
    database.Execute("CREATE TABLE IF NOT EXISTS score_groups ("
                     "board TEXT, season INTEGER, partition INTEGER,"
                     "negative_score INTEGER, since INTEGER, user INTEGER,"
                     "size INTEGER NOT NULL,"
                     "PRIMARY KEY (board, season, partition, negative_score, since, user)) WITHOUT ROWID");

    // The first group must be made before the resize, or the first score of a ranking would find
    // no group to be counted in.
    const std::string add = std::string(MakeFirstGroup) + Resize("new", "+");
    const std::string remove = Resize("old", "-");
    const auto onChange = [&database](std::string_view change, const std::string& act)
    {
        database.Execute(Engine::Format(
            "CREATE TRIGGER IF NOT EXISTS score_{0} AFTER {0} ON ranked_scores BEGIN {1} END", change, act));
    };
    onChange("INSERT", add);
    onChange("DELETE", remove);
    // Takes the row from its old place and adds it at the new one, which may be in another group.
    // Each half looks up its group afresh, so it doesn't matter if the removal has just merged
    // two. Within one group the two cancel out.
    onChange("UPDATE", remove + add);

    // As small as keeps both short: the list of groups, and the way through one of them.
    database.Execute(
        "CREATE TRIGGER IF NOT EXISTS split_group AFTER UPDATE OF size ON score_groups WHEN new.size > 2000 BEGIN "
        "INSERT INTO score_groups SELECT board, season, partition, negative_score, since, user, new.size - 1000 "
        "FROM ranked_scores WHERE board = new.board AND season = new.season AND partition = new.partition "
        "AND (negative_score, since, user) >= (new.negative_score, new.since, new.user) "
        "ORDER BY negative_score, since, user LIMIT 1 OFFSET 1000;"
        "UPDATE score_groups SET size = 1000 WHERE " +
        Engine::Format(GroupOf, "new", "<=") + "; END");
    // With the one before it, unless that would have to be split again.
    database.Execute(
        "CREATE TRIGGER IF NOT EXISTS merge_group AFTER UPDATE OF size ON score_groups "
        "WHEN new.size < min(old.size, 500) BEGIN "
        "UPDATE score_groups SET size = size + new.size WHERE (size <= 1000 OR new.size = 0) AND " +
        Engine::Format(GroupOf, "new", "<") + ";DELETE FROM score_groups WHERE changes() = 1 AND " +
        Engine::Format(GroupOf, "new", "<=") + "; END");
}

} // namespace

Rankings::Rankings(Database& database) : m_database(database)
{
    CreateTables(database);
}

// A user can have a row in several partitions, since the partition is part of the key. The one
// written last has the greatest since; an attempt that Improve turned down leaves no trace here.
std::optional<std::int64_t> Rankings::PartitionOf(std::string_view board, std::int64_t season, std::int64_t user)
{
    return m_database.Find<std::int64_t>(
        "SELECT partition FROM ranked_scores WHERE board = ? AND season = ? AND user = ? ORDER BY since DESC LIMIT 1",
        board, season, user);
}

// Adds up groups instead of counting scores. The sum over no groups is null, which coalesce turns
// into 0 for a ranking that nobody has played in.
std::int64_t Rankings::Size(const Ranking& ranking)
{
    return *m_database.Find<std::int64_t>(
        "SELECT coalesce(sum(size), 0) FROM score_groups WHERE board = ? AND season = ? AND partition = ?",
        ranking.m_board, ranking.m_season, ranking.m_partition);
}

std::optional<Rankings::Entry> Rankings::Find(const Ranking& ranking, std::int64_t user)
{
    std::optional<Place> place = FindPlace(ranking, user);
    return place ? std::optional(std::move(place->m_entry)) : std::nullopt;
}

std::vector<Rankings::Entry> Rankings::ListAround(const Ranking& ranking, std::int64_t user, std::int64_t count)
{
    const std::optional<Place> own = FindPlace(ranking, user);
    // For rank 10 and a count of 5 this is 10 - 2 = 8, so places 8 to 12 are listed. Near the top
    // it stops at 1, and the user is then above the middle.
    const std::int64_t first = own ? std::max<std::int64_t>(own->m_entry.m_rank - count / 2, 1) : 1;
    // If the first place is in the user's own group, that group is already known and needn't be
    // looked for again. With 1000 before the group and rank 1001, a first place of 999 lies in an
    // earlier group, so List has to find it.
    return own && first > own->m_group.m_before ? ListWithin(ranking, own->m_group, count, first)
                                                : List(ranking, count, first);
}

// The rank is the sizes of all groups before the user's, plus the user's position within the
// group. With 2000 before and the 37th position, it is 2037. So at most one group has to be
// counted row by row.
std::optional<Rankings::Place> Rankings::FindPlace(const Ranking& ranking, std::int64_t user)
{
    const auto& [board, season, partition] = ranking;
    auto found = m_database.Find<std::string, std::int64_t, std::string, Time>(
        "SELECT alias, -negative_score, metadata, since FROM ranked_scores JOIN users ON user = id "
        "WHERE board = ? AND season = ? AND user = ? AND partition = ?",
        board, season, user, partition);
    if (!found)
        return std::nullopt;
    auto& [alias, score, metadata, since] = *found;

    // Dereferenced without a check, because a stored score has at least the first group of its
    // ranking at or before it.
    const auto [groupScore, groupSince, groupUser] = *m_database.Find<std::int64_t, Time, std::int64_t>(
        "SELECT negative_score, since, user FROM score_groups WHERE board = ? AND season = ? AND partition = ? "
        "AND (negative_score, since, user) <= (?, ?, ?) ORDER BY negative_score DESC, since DESC, user DESC LIMIT 1",
        board, season, partition, -score, since, user);
    const auto inGroupsBefore = *m_database.Find<std::int64_t>(
        "SELECT coalesce(sum(size), 0) FROM score_groups WHERE board = ? AND season = ? AND partition = ? "
        "AND (negative_score, since, user) < (?, ?, ?)",
        board, season, partition, groupScore, groupSince, groupUser);
    // Both ends are included, so the user's own row counts and ranks begin at 1.
    const auto inGroup = *m_database.Find<std::int64_t>(
        "SELECT count(*) FROM ranked_scores WHERE board = ? AND season = ? AND partition = ? "
        "AND (negative_score, since, user) >= (?, ?, ?) AND (negative_score, since, user) <= (?, ?, ?)",
        board, season, partition, groupScore, groupSince, groupUser, -score, since, user);
    return Place{
        {user, std::move(alias), score, std::move(metadata), inGroupsBefore + inGroup},
        {groupScore, groupSince, groupUser, inGroupsBefore}};
}

// Returns up to count groups, beginning with the one that holds the rank; a negative count means
// no limit in SQLite. For sizes 1000, 1001 and 700 the running totals are 1000, 2001 and 2701.
// Rank 1001 is then in the second group, with 2001 - 1001 = 1000 before it, and rank 2702 finds
// nothing.
std::vector<Rankings::Group> Rankings::GroupsFrom(const Ranking& ranking, std::int64_t rank, std::int64_t count)
{
    std::vector<Group> groups;
    for (const auto& [negativeScore, since, user, before] :
         m_database.List<std::int64_t, Time, std::int64_t, std::int64_t>(
             "SELECT negative_score, since, user, reached - size FROM ("
             "SELECT negative_score, since, user, size, sum(size) OVER (ORDER BY negative_score, since, user "
             "ROWS UNBOUNDED PRECEDING) AS reached FROM score_groups WHERE board = ? AND season = ? AND partition = ?)"
             "WHERE reached >= ? LIMIT ?",
             ranking.m_board, ranking.m_season, ranking.m_partition, rank, count))
        groups.push_back({negativeScore, since, user, before});
    return groups;
}

// The group only says where to begin: the list runs on into the following ones until count is
// reached. The first rank must be greater than the group's m_before, as the offset is what remains
// of it: rank 1005 with 1000 before skips 4 rows.
std::vector<Rankings::Entry>
Rankings::ListWithin(const Ranking& ranking, const Group& group, std::int64_t count, std::int64_t firstRank)
{
    std::vector<Entry> entries;
    // In SQLite, CROSS JOIN keeps the tables in the written order, so the few places are read
    // first and each leads to its score by the primary key. The order is asked for again at the
    // end, because ranks are given by counting the rows as they come.
    for (auto& [user, alias, score, metadata] : m_database.List<std::int64_t, std::string, std::int64_t, std::string>(
             // The index alone leads to the places, so that only listed players are looked up.
             "WITH places AS (SELECT user FROM ranked_scores WHERE board = ?1 AND season = ?2 AND partition = ?3 "
             "AND (negative_score, since, user) >= (?4, ?5, ?6) "
             "ORDER BY negative_score, since, user LIMIT ?7 OFFSET ?8) "
             "SELECT user, alias, -negative_score, metadata "
             "FROM places CROSS JOIN ranked_scores USING (user) JOIN users ON user = id "
             "WHERE board = ?1 AND season = ?2 AND partition = ?3 ORDER BY negative_score, since, user",
             ranking.m_board, ranking.m_season, ranking.m_partition, group.m_negativeScore, group.m_since, group.m_user,
             count, firstRank - 1 - group.m_before))
        entries.push_back({user, std::move(alias), score, std::move(metadata), firstRank + std::ssize(entries)});
    return entries;
}

// Empty when the first rank is past the last place.
std::vector<Rankings::Entry> Rankings::List(const Ranking& ranking, std::int64_t count, std::int64_t firstRank)
{
    const std::vector<Group> groups = GroupsFrom(ranking, firstRank, 1);
    return groups.empty() ? std::vector<Entry>() : ListWithin(ranking, groups.front(), count, firstRank);
}

std::vector<Rankings::Entry> Rankings::ListAt(const Ranking& ranking, const std::vector<std::int64_t>& ranks)
{
    constexpr std::int64_t All = -1;
    // All groups are read once, so that each rank after that costs only a search in memory and one
    // short query.
    const std::vector<Group> groups = GroupsFrom(ranking, 1, All);
    std::vector<Entry> entries;
    // Takes the last group with fewer than rank before it. With 0, 1000 and 2001 before, rank 1000
    // is the last of the first group and 1001 begins the second. Ranks below 1 and those past the
    // end add nothing, so the result can be shorter than the list of ranks.
    for (const std::int64_t rank : ranks)
        if (const auto next = std::ranges::lower_bound(groups, rank, {}, &Group::m_before); next != groups.begin())
            std::ranges::move(ListWithin(ranking, *std::prev(next), 1, rank), std::back_inserter(entries));
    return entries;
}

// A smaller negative is a better score. An equal one fails the condition, so the row keeps its
// since, and with it its place before others who reached the same score later. Then no row is
// changed and the result is false. Only the row in the same partition is compared.
bool Rankings::Improve(
    const Ranking& ranking, std::int64_t user, std::int64_t score, std::string_view metadata, Time now)
{
    return m_database.Execute(
        "INSERT INTO ranked_scores (board, season, partition, user, negative_score, metadata, since)"
        "VALUES (?, ?, ?, ?, ?, ?, ?)"
        "ON CONFLICT DO UPDATE SET negative_score = excluded.negative_score, metadata = excluded.metadata,"
        "since = excluded.since WHERE excluded.negative_score < negative_score",
        ranking.m_board, ranking.m_season, ranking.m_partition, user, -score, metadata, now);
}

// Stores the score even if it is worse, and leaves an existing row's metadata alone. The time is
// always renewed, so a player set to the same score again falls behind equals who had it earlier.
void Rankings::Set(const Ranking& ranking, std::int64_t user, std::int64_t score, Time now)
{
    m_database.Execute(
        "INSERT INTO ranked_scores (board, season, partition, user, negative_score, metadata, since)"
        "VALUES (?, ?, ?, ?, ?, '', ?)"
        "ON CONFLICT DO UPDATE SET negative_score = excluded.negative_score, since = excluded.since",
        ranking.m_board, ranking.m_season, ranking.m_partition, user, -score, now);
}

// Each deleted row runs the triggers, so the groups shrink along with the scores, and the limit
// bounds that work per call. LIMIT on a DELETE needs an SQLite built with
// SQLITE_ENABLE_UPDATE_DELETE_LIMIT.
int Rankings::Tidy(std::string_view board, std::int64_t season, int most)
{
    return m_database.Execute("DELETE FROM ranked_scores WHERE board = ? AND season < ? LIMIT ?", board, season, most);
}

} // namespace Backend
