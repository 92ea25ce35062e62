#include "services/backend/calls/Rankings.h"

#include <algorithm>
#include <map>
#include <random>

#include <gtest/gtest.h>

using namespace Backend;

namespace
{

class RankingsTest : public testing::Test
{
protected:
    RankingsTest()
    {
        m_database.Execute("CREATE TABLE users (id INTEGER PRIMARY KEY, alias TEXT NOT NULL DEFAULT '')");
    }

    void AddUsers(int count)
    {
        m_database.Execute(
            "INSERT INTO users (id) WITH RECURSIVE ids(id) AS (VALUES (1) UNION ALL SELECT id + 1 FROM ids) "
            "SELECT id FROM ids LIMIT ?",
            count);
    }

    Database m_database{""};
};

} // namespace

// Enough of them that groups are split, and merged again as they empty.
TEST_F(RankingsTest, AgreeWithASortedList)
{
    constexpr int Users = 9000;
    AddUsers(Users);
    Rankings rankings(m_database);
    const Ranking ranking{"board", 5, 1};
    std::map<std::int64_t, std::pair<std::int64_t, Time>> scores;

    const std::uint32_t seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto check = [&](bool isEachLookedAt = false)
    {
        std::vector<std::tuple<std::int64_t, Time, std::int64_t>> sorted;
        for (const auto& [user, score] : scores)
            sorted.emplace_back(-score.first, score.second, user);
        std::ranges::sort(sorted);
        ASSERT_EQ(rankings.Size(ranking), std::ssize(sorted));
        for (std::size_t i = 0; i < (isEachLookedAt ? sorted.size() : std::min<std::size_t>(sorted.size(), 50)); ++i)
        {
            const std::size_t place = isEachLookedAt ? i : random() % sorted.size();
            const std::int64_t user = std::get<2>(sorted[place]);
            ASSERT_EQ(rankings.Find(ranking, user)->m_rank, std::int64_t(place) + 1);
            const std::vector<std::int64_t> ranks = {
                std::int64_t(place) + 1, std::ssize(sorted), std::ssize(sorted) + 1};
            const auto single = rankings.ListAt(ranking, ranks);
            ASSERT_EQ(single.size(), 2U);
            ASSERT_EQ(single.front().m_user, user);
            ASSERT_EQ(single.back().m_user, std::get<2>(sorted.back()));
            const auto around = rankings.ListAround(ranking, user, 4);
            ASSERT_FALSE(around.empty());
            for (const auto& entry : around)
                ASSERT_EQ(entry.m_user, std::get<2>(sorted[std::size_t(entry.m_rank) - 1]));
            const auto listed = rankings.List(ranking, 3, std::int64_t(place) + 1);
            ASSERT_EQ(listed.size(), std::min<std::size_t>(3, sorted.size() - place));
            ASSERT_EQ(listed.back().m_user, std::get<2>(sorted[place + listed.size() - 1]));
        }
    };

    m_database.Execute("BEGIN");
    for (int round = 0; round < 8; ++round)
    {
        // In turns all over the board, crowded at one score, and moving up.
        for (int i = 0; i < 4000; ++i)
        {
            const std::int64_t user = 1 + random() % Users;
            const Time now = round * 10 + i / 1000;
            const std::int64_t score = round % 3 == 0 ? random() % 100'000 : round % 3 == 1 ? 7 : 100'000 + i;
            if (random() % 2 == 0)
            {
                const auto known = scores.find(user);
                const bool isBetter = known == scores.end() || score > known->second.first;
                ASSERT_EQ(rankings.Improve(ranking, user, score, "", now), isBetter);
                if (!isBetter)
                    continue;
            }
            else
                rankings.Set(ranking, user, score, now);
            scores[user] = {score, now};
        }
        rankings.Set({"board", 4, 1}, 1, 1, 0); // Others don't count.
        rankings.Set({"board", 5, 0}, 1, 1, 0);
        check();
    }

    // An operator may remove whom he likes.
    m_database.Execute("DELETE FROM ranked_scores WHERE partition = 1 AND user % 10 < 8");
    std::erase_if(scores, [](const auto& entry) { return entry.first % 10 < 8; });
    check(true);
    EXPECT_LE(m_database.Find<int>("SELECT count(*) FROM score_groups"), 15);

    while (rankings.Tidy("board", 6, 700) == 700)
        ;
    scores.clear();
    check();
}
