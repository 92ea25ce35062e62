#pragma once

#include "services/backend/calls/Rankings.h"
#include "services/backend/calls/UserStates.h"
#include "services/backend/server/Content.h"

namespace Backend
{

// The best score of each player on each board. Boards begin anew with every season and may be parted, so that players
// meet others of their kind.
class Leaderboards
{
public:
    struct Board
    {
        std::string m_name;
        Time m_begin = 0;
        Time m_seasonLength = 0;
        int m_partitions = 1;
        std::int64_t m_event = 0; // 0 when it belongs to none. An event's board has one season.

        std::int64_t SeasonAt(Time now) const;
        Time EndOfSeason(Time now) const;
    };

    using Entry = Rankings::Entry;
    struct Table
    {
        const Board& m_board;
        Ranking m_ranking;
    };

    Leaderboards(Database& database, const Content& content, PublicTexts& texts, Routes& routes);

    void Add(Board board) { m_boards.push_back(std::move(board)); }

    // Null when there is none.
    const Board* Find(std::string_view name) const;
    std::vector<const Board*> BoardsOfEvent(std::int64_t event) const;

    // Where the user plays, unless told otherwise.
    Table TableOf(const Board& board, const Call& call, std::optional<std::int64_t> partition = {});

    std::optional<Entry> Find(const Table& table, std::int64_t user) { return m_rankings.Find(table.m_ranking, user); }
    std::vector<Entry> ListAround(const Table& table, std::int64_t user, std::int64_t count)
    {
        return m_rankings.ListAround(table.m_ranking, user, count);
    }

    // The reply to a submitted score; a lower one than before changes nothing. Where it is ranked now takes longer than
    // writing it, and comes from `AddRanks` afterwards.
    Engine::JsonDictionary Submit(const Table& table, const Call& call);
    void AddRanks(const Call& call, Engine::JsonDictionary& reply);
    // Points won or lost in a match.
    void SetScore(const Table& table, std::int64_t user, std::int64_t score, Time now);

    // What replies say of an entry and of the leaders. A call asks for more or less.
    Engine::JsonDictionary Describe(const Table& table, const Entry& entry, const Call& call);
    Engine::JsonDictionary DescribeLeaders(const Table& table, std::int64_t count, const Call& call);

    // Drops some scores of seasons that are over. Returns how many.
    int Tidy(Time now, int most);

private:
    Engine::JsonDictionary SubmitScore(const Call& call);
    Engine::JsonDictionary GetScores(const Call& call);
    Engine::JsonDictionary GetLeaderboard(const Call& call);

    static void RequireOpen(const Board& board, Time now);
    const Board& BoardOf(const Call& call) const;
    std::vector<Entry> Select(const Table& table, const Call& call, std::string_view type, std::int64_t count);
    std::int64_t SizeOfAllPartitions(const Table& table);
    Engine::JsonDictionary DescribeBoard(const Table& table, const Call& call);
    Engine::JsonList Describe(const Table& table, const std::vector<Entry>& entries, const Call& call);

    Rankings m_rankings;
    PublicTexts& m_texts;
    std::vector<Board> m_boards;
};

} // namespace Backend
