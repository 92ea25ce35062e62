#pragma once

#include "services/backend/server/Call.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Who meets whom: the players of one board in one season, or a part of them.
struct Ranking
{
    std::string m_board;
    std::int64_t m_season = 0;
    std::int64_t m_partition = 0;
};

// The scores of each ranking in order: the best first, and of equal ones who had it first.
//
// A rank is a count of all that are better. So that it needn't look at each of them, neighbouring scores form groups
// with known sizes. Triggers keep the sizes right, whoever changes the scores.
class Rankings
{
public:
    struct Entry
    {
        std::int64_t m_user;
        std::string m_alias;
        std::int64_t m_score;
        std::string m_metadata;
        std::int64_t m_rank;
    };

    explicit Rankings(Database& database);

    // The partition that the user played in last.
    std::optional<std::int64_t> PartitionOf(std::string_view board, std::int64_t season, std::int64_t user);
    std::int64_t Size(const Ranking& ranking);

    std::optional<Entry> Find(const Ranking& ranking, std::int64_t user);
    // The places around the user's, which is in the middle; the first ones for a user without a score.
    std::vector<Entry> ListAround(const Ranking& ranking, std::int64_t user, std::int64_t count);
    std::vector<Entry> List(const Ranking& ranking, std::int64_t count, std::int64_t firstRank = 1);
    // The players at single places.
    std::vector<Entry> ListAt(const Ranking& ranking, const std::vector<std::int64_t>& ranks);

    // False, with nothing changed, when the user has a score as good.
    bool Improve(const Ranking& ranking, std::int64_t user, std::int64_t score, std::string_view metadata, Time now);
    void Set(const Ranking& ranking, std::int64_t user, std::int64_t score, Time now);

    // Drops some scores of seasons before this one. Returns how many.
    int Tidy(std::string_view board, std::int64_t season, int most);

private:
    // One of those that a ranking is divided into.
    struct Group
    {
        std::int64_t m_negativeScore; // Of its first place.
        Time m_since;
        std::int64_t m_user;
        std::int64_t m_before; // How many are in the groups before.
    };
    struct Place
    {
        Entry m_entry;
        Group m_group;
    };
    std::optional<Place> FindPlace(const Ranking& ranking, std::int64_t user);
    std::vector<Group> GroupsFrom(const Ranking& ranking, std::int64_t rank, std::int64_t count);
    std::vector<Entry>
    ListWithin(const Ranking& ranking, const Group& group, std::int64_t count, std::int64_t firstRank);

    Database& m_database;
};

} // namespace Backend
