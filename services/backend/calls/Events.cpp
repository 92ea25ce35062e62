#include "services/backend/calls/Events.h"

#include "engine/json/JSON.h"
#include "engine/text/ParseInteger.h"
#include "services/backend/server/Dates.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;
using Orvane::Error;

Events::Events(const Content& content, Leaderboards& leaderboards, Rewards& rewards, Routes& routes)
    : m_leaderboards(leaderboards),
      m_rewards(rewards)
{
    content.ForEach(
        "Events",
        [this](const JsonDictionary& record)
        {
            const auto id = Call::Require<std::int64_t>(record, "id");
            Event event{
                ParseDate(Call::Require<std::string>(record, "start_time")),
                ParseDate(Call::Require<std::string>(record, "end_time")), record};
            event.m_description["start_time"] = event.m_start;
            event.m_description["end_time"] = event.m_end;
            event.m_description["hash"] = Digest(Engine::JSON::Serialise(event.m_description));
            const auto& boards = Call::Require<JsonList>(record, "leaderboards");
            if (boards.empty())
                throw std::invalid_argument("'leaderboards' is empty");
            for (const JsonValue& board : boards)
                m_leaderboards.Add(
                    {Call::Require<std::string>(AsObject(board), "name"), event.m_start, event.m_end - event.m_start, 1,
                     id});
            m_events.emplace(id, std::move(event));
        });

    routes.Add("/event/v1/hashes/valid", Access::Players, this, &Events::GetChanged);
    routes.Add("/event/v1/ids/get", Access::Players, this, &Events::GetByIds);
    routes.Add("/event/v1/get_ranked_reward", Access::Players, this, &Events::GetRankedReward);
    routes.Add(
        "/event/v1/submit_score", Access::Players, this, &Events::SubmitScore,
        [this](const Call& call, JsonDictionary& reply) { m_leaderboards.AddRanks(call, reply); });
    AddList(
        routes, "current",
        [](const Event& event, const Call& call) { return event.m_start <= call.m_time && call.m_time < event.m_end; });
    AddList(routes, "upcoming", [](const Event& event, const Call& call) { return event.m_start > call.m_time; });
    AddList(
        routes, "between",
        [](const Event& event, const Call& call)
        {
            const auto end = call.m_arguments.Find<Time>("end_time");
            return event.m_end >= call.m_arguments.Get<Time>("start_time") && (!end || event.m_start <= *end);
        });
}

void Events::AddList(
    Routes& routes, const std::string& name, std::function<bool(const Event& event, const Call& call)> isMeant)
{
    routes.Add(
        "/event/v1/" + name, Access::Everyone,
        [this, isMeant = std::move(isMeant)](const Call& call) -> JsonDictionary
        {
            JsonList events;
            for (const auto& [id, event] : m_events)
                if (isMeant(event, call))
                    events.push_back(event.m_description);
            return {{"events", events}};
        });
}

// Events that are no longer there count as changed too.
JsonDictionary Events::GetChanged(const Call& call)
{
    JsonList changed;
    const auto& hashes = call.Get<JsonDictionary>("hashes");
    CheckLength(hashes.Count());
    for (const auto& [key, hash] : hashes)
    {
        const auto id = Engine::ParseInteger<std::int64_t>(key);
        const auto event = id ? m_events.find(*id) : m_events.end();
        if (id && (event == m_events.end() || event->second.m_description.At("hash") != hash))
            changed.push_back(*id);
    }
    return {{"changed_hashes", changed}};
}

JsonDictionary Events::GetByIds(const Call& call)
{
    JsonList events;
    for (const auto id : Distinct<std::int64_t>(call.Get<JsonList>("ids"), 1000))
        if (const auto event = m_events.find(id); event != m_events.end())
            events.push_back(event->second.m_description);
    return {{"events", events}};
}

std::vector<const Leaderboards::Board*> Events::BoardsOf(std::int64_t event) const
{
    if (!m_events.contains(event))
        throw Refusal(Error::EventNotFound, "There is no such event");
    return m_leaderboards.BoardsOfEvent(event);
}

JsonDictionary Events::GetRankedReward(const Call& call)
{
    const auto id = call.Get<std::int64_t>("event_id");
    const Leaderboards::Table table = m_leaderboards.TableOf(*BoardsOf(id).front(), call);
    const Event& event = m_events.at(id);
    const auto entry = m_leaderboards.Find(table, call.m_user);
    if (!entry)
        return {};
    JsonDictionary reply{
        {"score", entry->m_score},
        {"rank", entry->m_rank},
        {"partition", table.m_ranking.m_partition},
        {"meta", entry->m_metadata}};
    for (const JsonValue& value : event.m_description.Get<JsonList>("rewards"))
    {
        JsonDictionary reward = AsObject(value);
        if (entry->m_rank < reward.Get("lb_min_rank", 1) ||
            entry->m_rank > reward.Get("lb_max_rank", std::numeric_limits<std::int64_t>::max()))
            continue;
        if (call.m_time >= event.m_end)
            reward["guid"] =
                m_rewards.Promise(call.m_user, reward.Get<JsonList>("items"), "event " + std::to_string(id));
        reply["reward"] = reward;
        break;
    }
    return reply;
}

JsonDictionary Events::SubmitScore(const Call& call)
{
    JsonList submissions;
    for (const Leaderboards::Board* board : BoardsOf(call.Get<std::int64_t>("event_id")))
        submissions.push_back(m_leaderboards.Submit(m_leaderboards.TableOf(*board, call), call));
    return {{"submissions", submissions}};
}

} // namespace Backend
