#include "services/backend/calls/Inbox.h"

#include "engine/json/JSON.h"
#include "services/backend/server/Dates.h"
#include "services/backend/server/Ids.h"

#include <set>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Orvane::Error;

namespace
{

constexpr std::int64_t SocialMessage = 7;

// Clients take whatever texts they get.
JsonList TextsIn(std::string_view language, const JsonList& texts)
{
    JsonList found;
    for (const Engine::JsonValue& text : texts)
        if (Call::Require<std::string>(AsObject(text), "language") == language)
            found.push_back(text);
    return found;
}

} // namespace

Inbox::Inbox(Database& database, const Content& content, Accounts& accounts, Routes& routes)
    : m_database(database),
      m_accounts(accounts)
{
    std::set<std::string> guids;
    content.ForEach(
        "Inbox",
        [this, &guids](const JsonDictionary& record)
        {
            JsonDictionary& message = m_messagesForAll.emplace_back();
            const std::string& guid = Call::Require<std::string>(record, "guid");
            if (!guids.insert(guid).second) // Clients take two for one: who has read one never sees the other.
                throw std::invalid_argument("the guid '" + guid + "' is taken");
            message["guid"] = guid;
            message["type"] = Call::Require<std::int64_t>(record, "type");
            message["starts"] = ParseDate(Call::Require<std::string>(record, "starts"));
            message["expires"] = ParseDate(Call::Require<std::string>(record, "expires"));
            if (message.Get<Time>("expires") <= message.Get<Time>("starts"))
                throw std::invalid_argument("it expires before it starts");
            message["data"] = Call::Require<JsonDictionary>(record, "data");
            message["localisation"] = record.Get<JsonList>("localisation");
            TextsIn("", message.Get<JsonList>("localisation")); // Raises an error now, not when somebody asks.
        });

    database.Execute("CREATE TABLE IF NOT EXISTS messages ("
                     "id INTEGER PRIMARY KEY AUTOINCREMENT,"
                     "user INTEGER NOT NULL,"
                     "guid TEXT NOT NULL,"
                     "type INTEGER NOT NULL,"
                     "data TEXT NOT NULL,"
                     "starts INTEGER NOT NULL,"
                     "expires INTEGER NOT NULL,"
                     "is_read INTEGER NOT NULL DEFAULT 0,"
                     "sender INTEGER NOT NULL DEFAULT 0)");
    database.Execute("CREATE INDEX IF NOT EXISTS messages_of_user ON messages (user)");
    database.Execute("CREATE INDEX IF NOT EXISTS messages_by_end ON messages (expires)");

    routes.Add("/inbox/v1.2/get", Access::Players, this, &Inbox::Get);
    routes.Add("/inbox/v1.1/get", Access::Players, this, &Inbox::Get);
    routes.Add("/inbox/get", Access::Players, this, &Inbox::GetInOneList);
    routes.Add("/inbox/v1.1/set_read/user", Access::Players, this, &Inbox::MarkRead);
    routes.Add("/inbox/set_message_read", Access::Players, this, &Inbox::MarkRead);
    routes.Add(
        "/inbox/v1.1/set_read/alliance", Access::Players,
        [](const Call&) -> JsonDictionary
        { throw Refusal(Error::MessagingInvalidMarkRead, "The user is in no alliance"); });
    routes.Add("/inbox/v1.1/send_message/user", Access::Players, this, &Inbox::Send);
    routes.Add("/inbox/user_send_user_message", Access::Players, this, &Inbox::Send);
}

int Inbox::Tidy(Time now, int most)
{
    return m_database.Execute("DELETE FROM messages WHERE expires < ? LIMIT ?", now, most);
}

JsonList Inbox::MessagesForAll(const Call& call) const
{
    JsonList messages;
    for (const JsonDictionary& message : m_messagesForAll)
        if (message.Get<Time>("starts") <= call.m_time && call.m_time < message.Get<Time>("expires"))
        {
            JsonDictionary sent = message;
            sent["localisation"] = TextsIn(call.m_language, message.Get<JsonList>("localisation"));
            messages.push_back(std::move(sent));
        }
    return messages;
}

JsonList Inbox::MessagesOf(const Call& call, bool withRead)
{
    JsonList messages;
    for (const auto& [id, guid, type, data, starts, expires, isRead] :
         m_database.List<std::int64_t, std::string, std::int64_t, std::string, Time, Time, bool>(
             "SELECT id, guid, type, data, starts, expires, is_read FROM messages "
             "WHERE user = ? AND expires > ? AND is_read <= ? ORDER BY id",
             call.m_user, call.m_time, withRead))
        messages.push_back(JsonDictionary{
            {"id", id},
            {"msg_id", id},
            {"guid", guid},
            {"type", type},
            {"data", Engine::JSON::Deserialise(data)},
            {"starts", starts},
            {"expires", expires},
            {"read", isRead}});
    return messages;
}

JsonDictionary Inbox::Get(const Call& call)
{
    return {{"app", MessagesForAll(call)}, {"user", MessagesOf(call, false)}, {"alliance", JsonList()}};
}

JsonDictionary Inbox::GetInOneList(const Call& call)
{
    JsonList messages = MessagesForAll(call);
    std::ranges::move(MessagesOf(call, true), std::back_inserter(messages));
    return {{"messages", messages}};
}

// Again and again without harm: a reply may have been lost.
JsonDictionary Inbox::MarkRead(const Call& call)
{
    if (!m_database.Execute(
            "UPDATE messages SET is_read = 1 WHERE id = ? AND user = ?", call.Get<std::int64_t>("id"), call.m_user))
        throw Refusal(Error::MessagingInvalidMarkRead, "The user has no such message");
    return {};
}

// Also read messages take some. Those of players that are over go here, since there may be more by the time that all
// others do.
void Inbox::RequireSpace(const Call& call, std::int64_t recipient)
{
    m_database.Execute(
        "DELETE FROM messages WHERE user = ? AND type = ? AND expires <= ?", recipient, SocialMessage, call.m_time);
    const auto [all, fromSender] = *m_database.Find<std::int64_t, std::int64_t>(
        "SELECT count(*), coalesce(sum(sender = ?), 0) FROM messages WHERE user = ? AND type = ?", call.m_user,
        recipient, SocialMessage);
    if (all >= Limits::Messages || fromSender >= Limits::MessagesFromOne)
        throw Refusal(Error::MessagingRecipientInvalid, "The user's inbox is full");
}

// Players may only send what the game never takes for a gift or an offer. What staff sends always arrives.
JsonDictionary Inbox::Send(const Call& call)
{
    constexpr Time LongestLife = 90 * 24 * 60 * 60;

    const auto type = call.Get<std::int64_t>("type");
    const auto recipient = call.Get<std::int64_t>("user_id");
    const Time minutes = call.m_arguments.ContainsKey("expiry_days")
                             ? call.Get<std::int32_t>("expiry_days") * Time(24 * 60)
                             : call.Get<std::int32_t>("expiry_mins");
    const bool isStaff = m_accounts.IsStaff(call.m_user);
    if (type != SocialMessage && !isStaff)
        throw Refusal(Error::MessagingRecipientInvalid, "Players may send each other social messages only");
    if (!m_accounts.Exists(recipient))
        throw Refusal(Error::MessagingRecipientNotExist, "There is no such user");
    if (!isStaff)
        RequireSpace(call, recipient);

    m_database.Execute(
        "INSERT INTO messages (user, sender, guid, type, data, starts, expires) VALUES (?, ?, ?, ?, ?, ?, ?)",
        recipient, call.m_user, MakeId(), type,
        Bounded(Engine::JSON::Serialise(call.Get<JsonDictionary>("content")), isStaff ? Limits::Gift : Limits::Message),
        call.m_time, call.m_time + std::clamp<Time>(minutes * 60, 0, LongestLife));
    return {};
}

} // namespace Backend
