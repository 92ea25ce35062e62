/*
 * Serves the polls from the game's content and keeps the players' votes in SQLite. The constructor
 * loads the polls into m_polls, makes the tables and adds the routes; after that m_polls is only
 * read. Vote writes one row for each answered question, triggers on that table carry the change
 * into vote_counts, and Count joins the stored numbers with the content's questions for the reply.
 * Votes refer to an answer by its index in the list of responses, so reordering that list in the
 * content would give old votes another meaning.
 */
#include "services/backend/calls/Polls.h"

#include "services/backend/server/Dates.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;
using Orvane::Error;

Polls::Polls(Database& database, const Content& content, Routes& routes) : m_database(database)
{
    content.ForEach(
        "Polls",
        [this](const JsonDictionary& record)
        {
            // The fields are asked for here because later code relies on them: CheckAnswer and
            // Count dereference the list of responses without looking whether it is there.
            const auto& event = Call::Require<JsonDictionary>(record, "event");
            const auto& poll = Call::Require<JsonDictionary>(record, "poll");
            for (const JsonValue& question : Call::Require<JsonList>(poll, "data"))
            {
                const auto& fields = AsObject(question);
                Call::Require<std::string>(fields, "language");
                Call::Require<std::string>(fields, "name");
                Call::Require<JsonList>(fields, "responses");
            }
            // With emplace, the first record for an event id stays and a later one with the same
            // id is ignored.
            m_polls.emplace(
                Call::Require<std::int64_t>(event, "id"),
                Poll{
                    ParseDate(Call::Require<std::string>(event, "start_time")),
                    ParseDate(Call::Require<std::string>(event, "end_time")), event, poll});
        });

    // The key allows one answer per user and question. Language isn't part of it, so someone who
    // votes again in another language replaces the first vote. CreateCounts reads this table and
    // puts triggers on it, so it must exist before.
    database.Execute("CREATE TABLE IF NOT EXISTS votes ("
                     "event INTEGER, user INTEGER, question TEXT, answer INTEGER NOT NULL, given INTEGER NOT NULL,"
                     "PRIMARY KEY (event, user, question)) WITHOUT ROWID");
    CreateCounts();
    routes.Add("/poll/v1.2/all", Access::Players, this, &Polls::ListAll);
    routes.Add("/poll/v1.2/results", Access::Players, this, &Polls::GetResults);
    routes.Add("/poll/v1.2/user/status", Access::Players, this, &Polls::GetStatus);
    routes.Add("/poll/v1.2/user/vote", Access::Players, this, &Polls::Vote);
}

// Triggers keep them right, so that nobody has to go through the votes of a million.
void Polls::CreateCounts()
{
    // The table is made in the same transaction as its triggers, so finding it means that they are
    // there too.
    if (m_database.Find<int>("SELECT 1 FROM sqlite_schema WHERE name = 'vote_counts'"))
        return;
    m_database.Transact(
        [this]
        {
            m_database.Execute("CREATE TABLE vote_counts (event INTEGER, question TEXT, answer INTEGER,"
                               "count INTEGER NOT NULL, PRIMARY KEY (event, question, answer)) WITHOUT ROWID");
            // Takes over votes that were given before there were counts. It has to run in the same
            // transaction as the triggers: a vote in between would be missing from the counts.
            m_database.Execute("INSERT INTO vote_counts "
                               "SELECT event, question, answer, count(*) FROM votes GROUP BY event, question, answer");
            const std::string add = "INSERT INTO vote_counts VALUES (new.event, new.question, new.answer, 1) "
                                    "ON CONFLICT DO UPDATE SET count = count + 1;";
            // A count that falls to 0 keeps its row. Count gives 0 for a missing row as well, so
            // replies don't differ.
            const std::string remove = "UPDATE vote_counts SET count = count - 1 "
                                       "WHERE event = old.event AND question = old.question AND answer = old.answer;";
            m_database.Execute("CREATE TRIGGER count_vote AFTER INSERT ON votes BEGIN " + add + " END");
            m_database.Execute("CREATE TRIGGER uncount_vote AFTER DELETE ON votes BEGIN " + remove + " END");
            // When Vote's insert meets an existing row, SQLite runs the update triggers, not those
            // after an insert. A change from answer 1 to 2 takes one from 1 and adds one to 2; the
            // same answer again comes out even.
            return m_database.Execute(
                "CREATE TRIGGER recount_vote AFTER UPDATE ON votes BEGIN " + remove + add + " END");
        });
}

JsonDictionary Polls::ListAll(const Call& call)
{
    JsonList polls;
    for (const auto& [id, poll] : m_polls)
    {
        // An aggregate without GROUP BY gives one row even when nothing matches, with null for
        // max. So the outer optional is filled, and an empty inner one means that this player
        // hasn't voted.
        const auto voted = m_database.Find<std::optional<Time>>(
            "SELECT max(given) FROM votes WHERE event = ? AND user = ?", id, call.m_user);
        JsonDictionary description = poll.m_poll;
        description["completion_date"] = *voted ? JsonValue(ToDate(**voted)) : JsonValue();
        polls.push_back(JsonDictionary{{"event", poll.m_event}, {"poll", description}});
    }
    return {{"polls", polls}};
}

// The reference points into m_polls and stays valid as long as this object lives.
const Polls::Poll& Polls::PollOf(const Call& call) const
{
    const auto found = m_polls.find(call.Get<std::int64_t>("event_id"));
    if (found == m_polls.end())
        throw Refusal(Error::EventNotFound, "There is no such poll");
    return found->second;
}

JsonDictionary Polls::GetResults(const Call& call)
{
    return Count(call, {});
}

JsonDictionary Polls::GetStatus(const Call& call)
{
    if (call.Get<std::int64_t>("user_id") != call.m_user)
        throw Refusal(Error::Unknown, "How others voted is their own matter");
    return Count(call, call.m_user);
}

JsonDictionary Polls::Vote(const Call& call)
{
    const Poll& poll = PollOf(call);
    // The start belongs to the poll, the end doesn't: a vote at exactly m_end is refused.
    if (call.m_time < poll.m_start || call.m_time >= poll.m_end)
        throw Refusal(Error::EventNotFound, "The poll is closed");
    for (const auto& [question, answer] : call.Get<JsonDictionary>("response"))
        m_database.Execute(
            "INSERT INTO votes (event, user, question, answer, given) VALUES (?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET answer = excluded.answer, given = excluded.given",
            call.Get<std::int64_t>("event_id"), call.m_user, question, CheckAnswer(poll, question, answer),
            call.m_time);
    // The reply has everybody's counts, with the votes just stored already in them.
    return Count(call, {});
}

// Returns the index if a question of that name, in whichever language, has such a response. With
// three responses, 0 to 2 pass, while 3, -1 and a value that isn't an integer are refused.
std::int64_t Polls::CheckAnswer(const Poll& poll, const std::string& question, const JsonValue& answer)
{
    const auto index = answer.As<std::int64_t>();
    for (const JsonValue& known : poll.m_poll.Get<JsonList>("data"))
    {
        const auto& fields = AsObject(known);
        if (index && *index >= 0 && fields.Get<std::string>("name") == question &&
            *index < std::ssize(*fields.Find<JsonList>("responses")))
            return *index;
    }
    throw Refusal(Error::Unknown, "There is no such question or answer");
}

JsonDictionary Polls::Count(const Call& call, std::optional<std::int64_t> user)
{
    const Poll& poll = PollOf(call);
    const auto event = call.Get<std::int64_t>("event_id");
    const auto list = [this](std::string_view sql, const auto&... values)
    { return m_database.List<std::string, std::int64_t, std::int64_t>(sql, values...); };
    std::map<std::pair<std::string, std::int64_t>, std::int64_t> votes;
    // The constant 1 gives a user's own answers the same three columns as the counts, so that the
    // rest needn't tell the two cases apart.
    for (const auto& [question, answer, count] :
         user ? list("SELECT question, answer, 1 FROM votes WHERE event = ? AND user = ?", event, *user)
              : list("SELECT question, answer, count FROM vote_counts WHERE event = ?", event))
        votes[{question, answer}] = count;

    JsonDictionary questionsByLanguage;
    for (const JsonValue& value : poll.m_poll.Get<JsonList>("data"))
    {
        // A copy, since the results are added to it and the loaded content must stay as it is.
        JsonDictionary question = AsObject(value);
        const auto name = question.Get<std::string>("name");
        JsonList results;
        // Indexing the map makes a 0 for answers without votes, so results has as many entries as
        // responses. Five votes for answer 0 and two for answer 2 of three give 5, 0, 2; a user
        // who chose answer 1 gets 0, 1, 0.
        for (std::int64_t i = 0; i < std::ssize(*question.Find<JsonList>("responses")); ++i)
            results.push_back(votes[{name, i}]);
        question["results"] = results;

        // The first question in a language finds a null here and turns it into a list; later ones
        // are appended to that.
        JsonValue& questions = questionsByLanguage[question.Get<std::string>("language")];
        if (questions.IsNull())
            questions = JsonList();
        questions.As<JsonList>()->push_back(question);
    }
    return questionsByLanguage;
}

} // namespace Backend
