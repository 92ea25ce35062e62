/*
 * Keeps limited-time events in m_events, with a copy on the device, and brings them up to date
 * from the back-end. Start fills the map from the save; refreshes, unauthenticated lists and
 * purges then change it and write it back through StoreEventsOnDisc. A refresh that isn't forced
 * sends the hashes of the events already held, and fetches in full only the new and changed ones.
 * Saved and received events both pass through CreateFromDataTree, so GenerateDataTree has to write
 * the keys which that method reads. Ranked rewards and score submissions leave the map alone.
 */
#include "packages/orvane/services/LimitedTimeEventService.h"

#include "engine/json/JSON.h"
#include "engine/text/ParseInteger.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/services/TimeService.h"

#include <algorithm>

namespace Orvane
{

using Core::DefaultSave;
using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::Task;

namespace
{

// Leaves out events that can't be read, so the result may be shorter than the list, or empty,
// without this counting as a failure.
std::vector<LimitedTimeEvent> ReadEvents(const JsonList& list)
{
    std::vector<LimitedTimeEvent> events;
    for (const JsonDictionary* data : Helpers::ObjectsIn(&list))
        if (const auto event = LimitedTimeEvent::CreateFromDataTree(*data))
            events.push_back(*event);
    return events;
}

} // namespace

// ---- One event -----------------------------------------------------------------------------------------------------

std::optional<LimitedTimeEvent> LimitedTimeEvent::CreateFromDataTree(const JsonDictionary& data)
{
    const auto id = data.Find<std::int32_t>("id");
    const auto* hash = data.Find<std::string>("hash");
    const auto* content = data.Find<JsonDictionary>("data");
    const auto type = data.Find<std::int32_t>("type");
    // These four make an event; everything after them may be missing. Without times, for instance,
    // the event is still created.
    if (!id || !hash || !content || !type)
        return std::nullopt;

    LimitedTimeEvent event;
    event.m_id = *id;
    event.m_hash = *hash;
    event.m_data = *content;
    // Any other number leaves m_type at its default. GenerateDataTree then writes that default, so
    // an unknown number doesn't survive a save and reload.
    if (const LTEType known = LTEType(*type); known == LTEType::AllianceEvent || known == LTEType::UserEvent)
        event.m_type = known;
    event.m_startTimeRaw = data.Get<std::int64_t>("start_time");
    event.m_endTimeRaw = data.Get<std::int64_t>("end_time");
    for (const JsonDictionary* leaderboard : Helpers::ObjectsIn(data.Find<JsonList>("leaderboards")))
    {
        const auto leaderboardId = leaderboard->Find<std::int32_t>("id");
        const auto* name = leaderboard->Find<std::string>("name");
        if (leaderboardId && name)
            event.m_leaderboards.push_back({*leaderboardId, *name});
    }
    for (const JsonDictionary* reward : Helpers::ObjectsIn(data.Find<JsonList>("rewards")))
        event.m_rewards.push_back(Reward::CreateFromDataTree(*reward));
    return event;
}

// The counterpart of CreateFromDataTree: a key renamed or added in one has to change in the other,
// or the field is lost at the next start. Empty leaderboards and rewards are left out, which reads
// back as empty lists.
JsonDictionary LimitedTimeEvent::GenerateDataTree() const
{
    JsonDictionary data{
        {"id", m_id},
        {"hash", m_hash},
        {"data", m_data},
        {"type", std::int32_t(m_type)},
        {"start_time", m_startTimeRaw},
        {"end_time", m_endTimeRaw}};
    JsonList leaderboards;
    for (const LTELeaderboard& leaderboard : m_leaderboards)
        leaderboards.push_back(JsonDictionary{{"id", leaderboard.m_id}, {"name", leaderboard.m_name}});
    if (!leaderboards.empty())
        data["leaderboards"] = std::move(leaderboards);
    JsonList rewards;
    for (const Reward& reward : m_rewards)
        rewards.push_back(reward.ToDataTree());
    if (!rewards.empty())
        data["rewards"] = std::move(rewards);
    return data;
}

Engine::DateTime LimitedTimeEvent::StartTime() const
{
    return Core::ToDateTime(m_startTimeRaw);
}

Engine::DateTime LimitedTimeEvent::EndTime() const
{
    return Core::ToDateTime(m_endTimeRaw);
}

// ---- The device's copy ---------------------------------------------------------------------------------------------

void LimitedTimeEventService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    // The events have to be loaded before anything is stored, because StoreEventsOnDisc replaces
    // the whole saved copy with what m_events holds.
    AUserBasedService::Start(requestManager, serviceManager);
    m_messagingService = serviceManager.GetService<MessagingService>();
    LoadEventsFromDisc();
}

void LimitedTimeEventService::LoadEventsFromDisc()
{
    const auto stored = DefaultSave::Instance().GetDictionary(StorageKey, false);
    // With nothing saved yet, stored is null and the loop runs over an empty list.
    for (const std::string& key : stored ? stored->Keys() : std::vector<std::string>())
    {
        const auto id = Engine::ParseInteger<std::int32_t>(key);
        const Engine::JsonValue json = Core::ReadForeignJson(stored->GetString(key, ""));
        const auto* data = json.As<JsonDictionary>();
        auto event = data ? LimitedTimeEvent::CreateFromDataTree(*data) : std::nullopt;
        // Entries whose key isn't a number or whose event can't be read are skipped. They stay in
        // the save until the next store, which writes only what m_events holds.
        if (id && event)
            m_events[*id] = *std::move(event);
    }
}

void LimitedTimeEventService::StoreEventsOnDisc()
{
    const auto stored = DefaultSave::Instance().GetDictionary(StorageKey, true);
    // Without clearing first, purged events would stay in the save and return at the next start.
    stored->Clear();
    for (const auto& [id, event] : m_events)
        stored->SetString(std::to_string(id), Engine::JSON::Serialise(event.GenerateDataTree()));
    DefaultSave::Instance().Save();
}

// Writes the save once for the whole batch, and does so even when no id was held.
void LimitedTimeEventService::PurgeEvents(const Ids& eventIds)
{
    for (const std::int32_t id : eventIds)
        m_events.Remove(id);
    StoreEventsOnDisc();
}

// Removes nothing and returns false while the server time isn't reliable, since a wrong clock
// could drop running events. True means that the check was made, not that something was removed.
bool LimitedTimeEventService::PurgeAllExpiredEvents(int withDaysGrace, const std::set<std::int32_t>& excluded)
{
    if (TimeService::ServerTimeReliability() != TimeService::Reliability::TimeReliable)
        return false;
    constexpr std::int64_t TicksPerDay = 24 * 60 * 60 * Engine::DateTime::TicksPerSecond;
    // With two days' grace the cutoff lies 48 hours back: an event that ended 47 hours ago stays,
    // one that ended 49 hours ago goes.
    const Engine::DateTime cutoff = TimeService::ComputedCurrentServerTime().AddTicks(-withDaysGrace * TicksPerDay);
    // Gathered first and removed afterwards, so that the map doesn't change while the loop walks
    // it.
    Ids expired;
    for (const auto& [id, event] : m_events)
        if (!excluded.contains(id) && event.EndTime() < cutoff)
            expired.push_back(id);
    PurgeEvents(expired);
    return true;
}

// ---- Events from the back-end --------------------------------------------------------------------------------------

Task<std::optional<LimitedTimeEventService::Events>> LimitedTimeEventService::RefreshInboxEvents(bool force)
{
    // Several messages may name the same event, so ids can repeat here. Without a messaging
    // service the list stays empty, and the refresh ends with no events and no request.
    Ids eventIds;
    if (m_messagingService)
        for (const auto& message : m_messagingService->AllMessages())
            if (message->m_eventId > 0)
                eventIds.push_back(message->m_eventId);
    return RefreshEvents(std::move(eventIds), force);
}

Task<std::optional<LimitedTimeEventService::Events>> LimitedTimeEventService::RefreshEvents(Ids eventIds, bool force)
{
    // Moves the ids to fetch to the front and returns the rest, which are already held. Holding 5
    // and 9 and asked for 5, 7, 9, the order becomes 7, 5, 9: known gets 5 and 9, and eventIds
    // keeps 7. With force, known is empty and the hash check is skipped.
    const auto firstKnown =
        std::ranges::stable_partition(eventIds, [&](std::int32_t id) { return force || !m_events.ContainsKey(id); });
    Ids known(firstKnown.begin(), firstKnown.end());
    eventIds.erase(firstKnown.begin(), eventIds.end());
    if (!known.empty())
    {
        JsonDictionary hashes;
        // At needs the id to be held. The partition made sure of that, and nothing is awaited in
        // between.
        for (const std::int32_t id : known)
            hashes[std::to_string(id)] = m_events.At(id).m_hash;
        const Response response = co_await Post("hashes/valid", Request::RequireAuth, {{"hashes", std::move(hashes)}});
        const auto* changed = response.Find<JsonList>("changed_hashes");
        if (!changed)
            co_return std::nullopt;
        // Moves changed ids from known to those to fetch: if 9 changed in the example above, 7 and
        // 9 are fetched and 5 comes from the map. Erasing removes all copies of an id, so a
        // repeated or unasked one in the reply isn't added again.
        for (const Engine::JsonValue& item : *changed)
            if (const auto id = item.As<std::int32_t>(); id && std::erase(known, *id) > 0)
                eventIds.push_back(*id);
    }
    co_return co_await Fetch(std::move(eventIds), std::move(known));
}

// Adds the known ones to what comes.
Task<std::optional<LimitedTimeEventService::Events>> LimitedTimeEventService::Fetch(Ids eventIds, Ids known)
{
    Events events;
    if (!eventIds.empty())
    {
        const Response response = co_await Post("ids/get", Request::RequireAuth, {{"ids", eventIds}});
        const auto* list = response.Find<JsonList>("events");
        if (!list)
            co_return std::nullopt;
        events = ReadEvents(*list);
        for (const LimitedTimeEvent& event : events)
            m_events[event.m_id] = event;
        StoreEventsOnDisc();
    }
    // Looked up anew, as an event may have been purged during the awaits. The count keeps an id
    // that is repeated in known from being added twice.
    for (const std::int32_t id : known)
        if (const LimitedTimeEvent* event = m_events.Find(id);
            event && std::ranges::count(events, id, &LimitedTimeEvent::m_id) == 0)
            events.push_back(*event);
    co_return events;
}

Task<std::optional<LimitedTimeEventService::Events>> LimitedTimeEventService::GetCurrentEventsUnAuthed()
{
    return FetchUnAuthed("current");
}

Task<std::optional<LimitedTimeEventService::Events>> LimitedTimeEventService::GetUpcomingEventsUnAuthed()
{
    return FetchUnAuthed("upcoming");
}

Task<std::optional<LimitedTimeEventService::Events>>
LimitedTimeEventService::GetPastEventsUnAuthed(std::int64_t startTime, std::int64_t endTime)
{
    // A bound of zero or less is not sent, which leaves that side of the period to the back-end.
    JsonDictionary arguments;
    if (startTime > 0)
        arguments["start_time"] = startTime;
    if (endTime > 0)
        arguments["end_time"] = endTime;
    return FetchUnAuthed("between", std::move(arguments));
}

Task<std::optional<LimitedTimeEventService::Events>>
LimitedTimeEventService::FetchUnAuthed(std::string_view subPath, JsonDictionary arguments)
{
    const Response response = co_await Post(subPath, Request::NoVerification, std::move(arguments));
    const auto* list = response.Find<JsonList>("events");
    if (!list)
        co_return std::nullopt;
    const Events events = ReadEvents(*list);
    bool hasNews = false;
    // Only events already held are updated; the others go to the caller but not into the map or
    // the save. One write after the loop covers all the updates.
    for (const LimitedTimeEvent& event : events)
        if (LimitedTimeEvent* known = m_events.Find(event.m_id))
        {
            *known = event;
            hasNews = true;
        }
    if (hasNews)
        StoreEventsOnDisc();
    co_return events;
}

// ---- Taking part ---------------------------------------------------------------------------------------------------

Task<std::optional<LimitedTimeEventService::RankedRewardResult>>
LimitedTimeEventService::GetRankedRewardData(std::int32_t eventId)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    const Response response = co_await Post("get_ranked_reward", Request::RequireAuth, {{"event_id", eventId}});
    if (!response.Data())
        co_return std::nullopt;
    const auto score = response.Find<std::int64_t>("score");
    const auto rank = response.Find<std::int64_t>("rank");
    const auto* reward = response.Find<JsonDictionary>("reward");
    // An answer that lacks one of these ends as a default result rather than none, so callers can
    // tell it from a call that got no data or had no signed-in user.
    if (!score || !rank || !reward)
        co_return RankedRewardResult();
    co_return RankedRewardResult{
        *score, *rank, response.Find<std::int32_t>("partition"), response.Data()->Get<std::string>("meta"),
        Reward::CreateFromDataTree(*reward)};
}

Task<std::optional<LeaderboardSubmitResult>>
LimitedTimeEventService::SubmitScoreForEvent(std::int32_t eventId, std::int64_t score, std::string scoreMetaData)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    JsonDictionary arguments{{"score", score}, {"event_id", eventId}};
    if (!scoreMetaData.empty())
        arguments["score_metadata"] = std::move(scoreMetaData);
    const Response response = co_await Post("submit_score", Request::RequireAuth, std::move(arguments));
    // As a refusal ends up in m_error of the result, none is left to mean that nobody was signed
    // in.
    co_return LeaderboardSubmitResult(response);
}

} // namespace Orvane
