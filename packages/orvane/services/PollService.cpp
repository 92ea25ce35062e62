#include "packages/orvane/services/PollService.h"

#include "engine/objects/Values.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/Records.h"

namespace Orvane
{

using namespace PollServiceModel;
using Engine::JsonDictionary;
using Engine::Task;

void Event::Visit(Engine::Archive& archive)
{
    archive.Require("id", m_id);
    archive.Require("name", m_name);
    RequireTime(archive, "start_time", m_startTime);
    RequireTime(archive, "end_time", m_endTime);
    archive.Require("data", m_data);
    archive.Require("meta", m_meta);
}

void Question::Visit(Engine::Archive& archive)
{
    archive.Require("language", m_language);
    archive.Require("name", m_name);
    archive.Require("responses", m_responses);
}

void QuestionAndResult::Visit(Engine::Archive& archive)
{
    Question::Visit(archive);
    archive.Require("results", m_results);
}

void Poll::Visit(Engine::Archive& archive)
{
    archive.Require("id", m_id);
    archive.Require("name", m_name);
    archive.Require("data", m_questions);
    VisitOptional(archive, "completion_date", m_completionDate);
    if (m_completionDate == Engine::DateTime()) // Null, for who hasn't voted.
        m_completionDate.reset();
}

void PollAndEvent::Visit(Engine::Archive& archive)
{
    archive.Require("event", m_event);
    archive.Require("poll", m_poll);
}

Task<PollService::Polls> PollService::GetAll()
{
    const Response response = co_await Post("all", Request::RequireAuth);
    Polls polls;
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<Engine::JsonList>("polls")))
        if (const auto poll = ReadRecord<PollAndEvent>(*data, "Poll initiation failed."))
            polls.push_back(*poll);
    co_return polls;
}

Task<PollService::Results> PollService::GetResult(std::int32_t eventId)
{
    return PostForResults("results", {{"event_id", eventId}});
}

Task<PollService::Results> PollService::GetUserResponse(std::int32_t eventId, std::optional<std::int64_t> userId)
{
    if (!userId && CurrentUser())
        userId = CurrentUser()->m_orvaneId;
    return PostForResults("user/status", {{"event_id", eventId}, {"user_id", userId.value_or(0)}});
}

Task<PollService::Results> PollService::Vote(std::int32_t eventId, std::map<std::string, std::int32_t> response)
{
    return PostForResults("user/vote", {{"event_id", eventId}, {"response", std::move(response)}});
}

// Results come in groups, whose names mean nothing here.
Task<PollService::Results> PollService::PostForResults(std::string_view subPath, JsonDictionary arguments)
{
    const Response response = co_await Post(subPath, Request::RequireAuth, std::move(arguments));
    Results results;
    for (const auto& [name, group] : response.Data() ? *response.Data() : JsonDictionary())
        for (const JsonDictionary* data : Helpers::ObjectsIn(group.As<Engine::JsonList>()))
            if (const auto result = ReadRecord<QuestionAndResult>(*data, "Question initiation failed."))
                results.push_back(*result);
    co_return results;
}

} // namespace Orvane
