#include "services/backend/calls/Leaderboards.h"

#include "services/backend/server/Dates.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;
using Orvane::Error;

namespace
{

constexpr Time Day = 24 * 60 * 60;
constexpr Time FirstMonday = 4 * Day;

constexpr std::int64_t LargestScore = 1'000'000'000'000'000; // Matches may still add to it.

template<class T>
T ValueOf(const JsonDictionary& arguments, std::initializer_list<std::string_view> keys, T fallback)
{
    for (const std::string_view key : keys)
        if (const auto value = arguments.Find<T>(key))
            return *value;
    return fallback;
}

} // namespace

std::int64_t Leaderboards::Board::SeasonAt(Time now) const
{
    return m_event ? 0 : (now - m_begin) / m_seasonLength;
}

Time Leaderboards::Board::EndOfSeason(Time now) const
{
    return m_begin + (SeasonAt(now) + 1) * m_seasonLength;
}

Leaderboards::Leaderboards(Database& database, const Content& content, PublicTexts& texts, Routes& routes)
    : m_rankings(database),
      m_texts(texts)
{
    content.ForEach(
        "Leaderboards",
        [this](const JsonDictionary& record)
        {
            const auto days = Call::Require<int>(record, "days");
            const auto partitions = Call::Require<int>(record, "partitions");
            if (days < 1 || partitions < 1)
                throw std::invalid_argument("'days' and 'partitions' begin at 1");
            Add({Call::Require<std::string>(record, "name"), FirstMonday, days * Day, partitions});
        });

    const Routes::Completion addRanks = [this](const Call& call, JsonDictionary& reply) { AddRanks(call, reply); };
    routes.Add("/leaderboards/post", Access::Players, this, &Leaderboards::SubmitScore, addRanks);
    routes.Add("/leaderboards/get", Access::Players, this, &Leaderboards::GetLeaderboard);
    for (const std::string folder :
         {"/leaderboard/v1/", "/leaderboard/v1/static/", "/leaderboard/v2/", "/leaderboard/v2/static/"})
    {
        routes.Add(folder + "score/submit", Access::Players, this, &Leaderboards::SubmitScore, addRanks);
        routes.Add(folder + "score/get", Access::Players, this, &Leaderboards::GetScores);
    }
}

int Leaderboards::Tidy(Time now, int most)
{
    int dropped = 0;
    for (const Board& board : m_boards)
        dropped += m_rankings.Tidy(board.m_name, board.SeasonAt(now), most - dropped);
    return dropped;
}

const Leaderboards::Board* Leaderboards::Find(std::string_view name) const
{
    const auto found = std::ranges::find(m_boards, name, &Board::m_name);
    return found == m_boards.end() ? nullptr : &*found;
}

std::vector<const Leaderboards::Board*> Leaderboards::BoardsOfEvent(std::int64_t event) const
{
    std::vector<const Board*> boards;
    for (const Board& board : m_boards)
        if (board.m_event == event)
            boards.push_back(&board);
    return boards;
}

// By its name, or as the first one of an event.
const Leaderboards::Board& Leaderboards::BoardOf(const Call& call) const
{
    const auto name = ValueOf<std::string>(call.m_arguments, {"lb_name", "name"}, "");
    const auto event = call.m_arguments.Get<std::int64_t>("event_id");
    const std::vector<const Board*> boardsOfEvent = event ? BoardsOfEvent(event) : std::vector<const Board*>();
    const Board* board = !name.empty() ? Find(name) : !boardsOfEvent.empty() ? boardsOfEvent.front() : nullptr;
    if (!board || (event && board->m_event != event))
        throw Refusal(Error::LeaderboardInvalid, "There is no such leaderboard");
    return *board;
}

Leaderboards::Table Leaderboards::TableOf(const Board& board, const Call& call, std::optional<std::int64_t> partition)
{
    const std::int64_t season = board.SeasonAt(call.m_time);
    if (!partition && board.m_partitions > 1)
        partition = m_rankings.PartitionOf(board.m_name, season, call.m_user);
    if (partition && (*partition < 0 || *partition >= board.m_partitions))
        throw Refusal(Error::LeaderboardInvalid, "The leaderboard has no such partition");
    return {board, {board.m_name, season, partition.value_or(0)}};
}

// What an event's places are worth stays as it was in the end.
void Leaderboards::RequireOpen(const Board& board, Time now)
{
    if (now < board.m_begin || now >= board.EndOfSeason(now))
        throw Refusal(Error::EventNotFound, "The event is not running");
}

JsonDictionary Leaderboards::Submit(const Table& table, const Call& call)
{
    const auto score = call.m_arguments.Find<std::int64_t>("score");
    if (!score || *score < -LargestScore || *score > LargestScore)
        throw Refusal(Error::LeaderboardScoreNotANumber, "The score is no number in range");
    RequireOpen(table.m_board, call.m_time);
    const bool isHighScore = m_rankings.Improve(
        table.m_ranking, call.m_user, *score,
        Bounded(call.m_arguments.Get<std::string>("score_metadata"), Limits::Public), call.m_time);
    return {{"name", table.m_board.m_name}, {"highscore", isHighScore}, {"partition", table.m_ranking.m_partition}};
}

void Leaderboards::AddRanks(const Call& call, JsonDictionary& reply)
{
    JsonList submissions;
    for (const JsonValue& value : *reply.Find<JsonList>("submissions"))
    {
        JsonDictionary submission = AsObject(value);
        const Board& board = *Find(submission.Get<std::string>("name"));
        if (const auto entry = Find(TableOf(board, call, submission.Get<std::int64_t>("partition")), call.m_user))
        {
            submission["rank"] = entry->m_rank;
            submission["score"] = entry->m_score;
        }
        submissions.push_back(std::move(submission));
    }
    reply["submissions"] = std::move(submissions);
}

void Leaderboards::SetScore(const Table& table, std::int64_t user, std::int64_t score, Time now)
{
    RequireOpen(table.m_board, now);
    m_rankings.Set(table.m_ranking, user, score, now);
}

JsonDictionary Leaderboards::Describe(const Table& table, const Entry& entry, const Call& call)
{
    JsonDictionary described{
        {"user_id", entry.m_user},
        {"alias", entry.m_alias},
        {"score", entry.m_score},
        {"rank", entry.m_rank},
        {"partition", table.m_ranking.m_partition}};
    const auto add = [&](std::string key, std::optional<std::string> text)
    {
        if (text && !text->empty())
            described[std::move(key)] = *text;
    };
    if (ValueOf(call.m_arguments, {"with_public_user_state", "with_states", "public_user_state"}, false))
        add("public_state", m_texts.Find(PublicTexts::Kind::State, entry.m_user));
    if (ValueOf(call.m_arguments, {"with_public_user_state", "public_user_storage"}, false))
        add("public_user_storage", m_texts.Find(PublicTexts::Kind::Storage, entry.m_user));
    if (call.m_arguments.Get<bool>("score_metadata"))
        add("score_metadata", entry.m_metadata);
    return described;
}

JsonList Leaderboards::Describe(const Table& table, const std::vector<Entry>& entries, const Call& call)
{
    JsonList described;
    for (const Entry& entry : entries)
        described.push_back(Describe(table, entry, call));
    return described;
}

std::int64_t Leaderboards::SizeOfAllPartitions(const Table& table)
{
    std::int64_t size = 0;
    Ranking ranking = table.m_ranking;
    for (ranking.m_partition = 0; ranking.m_partition < table.m_board.m_partitions; ++ranking.m_partition)
        size += m_rankings.Size(ranking);
    return size;
}

JsonDictionary Leaderboards::DescribeBoard(const Table& table, const Call& call)
{
    const Time end = table.m_board.EndOfSeason(call.m_time);
    JsonDictionary described{
        {"reset_seconds", std::max<Time>(end - call.m_time, 0)},
        {"reset_time", ToDate(end)},
        {"num_partition", table.m_board.m_partitions}};
    if (const auto* size = call.m_arguments.Find<std::string>("leaderboard_size"))
        described["leaderboard_size"] = *size == "full" ? SizeOfAllPartitions(table) : m_rankings.Size(table.m_ranking);
    return described;
}

JsonDictionary Leaderboards::DescribeLeaders(const Table& table, std::int64_t count, const Call& call)
{
    return {
        {"leaderboard", Describe(table, m_rankings.List(table.m_ranking, std::min(count, Limits::Places)), call)},
        {"meta", DescribeBoard(table, call)}};
}

// Without friends, a player's circle is the player.
std::vector<Leaderboards::Entry>
Leaderboards::Select(const Table& table, const Call& call, std::string_view type, std::int64_t count)
{
    std::vector<Entry> entries;
    if (type == "all")
        return ListAround(table, call.m_user, count);
    if (type == "user" || type == "user_and_friends")
    {
        if (const std::optional<Entry> own = Find(table, call.m_user))
            entries.push_back(*own);
        return entries;
    }
    const auto* ranks = call.m_arguments.Find<JsonList>("ranks");
    if (!ranks)
        return m_rankings.List(table.m_ranking, count);
    return m_rankings.ListAt(table.m_ranking, Distinct<std::int64_t>(*ranks));
}

JsonDictionary Leaderboards::SubmitScore(const Call& call)
{
    // The first version has its arguments one level deeper.
    const auto* nested = call.m_arguments.Find<JsonDictionary>("leaderboards");
    const Call submission{nested ? *nested : call.m_arguments, call.m_time, call.m_user};
    const Board& board = BoardOf(submission);
    const Table table = TableOf(board, submission, submission.m_arguments.Find<std::int64_t>("partition"));
    return {{"submissions", JsonList{Submit(table, submission)}}};
}

JsonDictionary Leaderboards::GetScores(const Call& call)
{
    const Table table = TableOf(BoardOf(call), call, call.m_arguments.Find<std::int64_t>("ranks_partition"));
    const std::int64_t count = std::clamp<std::int64_t>(call.m_arguments.Get("limit_results", 32), 1, Limits::Places);
    const auto& type = call.Get<std::string>("lb_type");
    JsonDictionary reply{
        {"scores", Describe(table, Select(table, call, type, count), call)}, {"meta", DescribeBoard(table, call)}};
    if (type.ends_with("_with_user"))
        reply["user_scores"] = Describe(table, ListAround(table, call.m_user, count), call);
    return reply;
}

JsonDictionary Leaderboards::GetLeaderboard(const Call& call)
{
    const Call request{call.Get<JsonDictionary>("leaderboards"), call.m_time, call.m_user};
    const Table table = TableOf(BoardOf(request), request);
    const std::int64_t count = std::clamp<std::int64_t>(request.m_arguments.Get("max_results", 32), 1, Limits::Places);
    return {
        {"leaderboard", Describe(table, Select(table, request, request.Get<std::string>("type"), count), request)},
        {"meta", DescribeBoard(table, request)},
        {"user_partition", table.m_ranking.m_partition}};
}

} // namespace Backend
