#include "packages/orvane/services/PollService.h"

#include "packages/orvane/core/Fields.h"
#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

using namespace PollServiceModel;
using Engine::JsonDictionary;
using Engine::Task;

namespace
{

Event ReadEvent(const JsonDictionary& data)
{
    const Fields fields(data);
    return {fields.Get<std::int32_t>("id"),
            fields.Get<std::string>("name"),
            fields.Get<Engine::DateTime>("start_time"),
            fields.Get<Engine::DateTime>("end_time"),
            fields.Get<std::string>("data"),
            fields.Get<std::string>("meta")};
}

Question ReadQuestion(const JsonDictionary& data)
{
    const Fields fields(data);
    Question question{fields.Get<std::string>("language"), fields.Get<std::string>("name"), {}};
    for (const Engine::JsonValue& response : fields.Member<Engine::JsonList>("responses"))
        question.m_responses.push_back(ConvertTo<std::string>(response));
    return question;
}

QuestionAndResult ReadResult(const JsonDictionary& data)
{
    QuestionAndResult result{ReadQuestion(data), {}};
    for (const Engine::JsonValue& count : Fields(data).Member<Engine::JsonList>("results"))
        result.m_results.push_back(ConvertTo<std::int32_t>(count));
    return result;
}

Poll ReadPoll(const JsonDictionary& data)
{
    const Fields fields(data);
    Poll poll{fields.Get<std::int32_t>("id"), fields.Get<std::string>("name"), {}, {}};
    for (const JsonDictionary* question : Helpers::ObjectsIn(&fields.Member<Engine::JsonList>("data")))
        poll.m_questions.push_back(ReadQuestion(*question));
    const Engine::JsonValue* completionDate = data.Find("completion_date");
    if (completionDate && !completionDate->IsNull())
        poll.m_completionDate = fields.Get<Engine::DateTime>("completion_date");
    return poll;
}

PollAndEvent ReadPollAndEvent(const JsonDictionary& data)
{
    const Fields fields(data);
    return {ReadEvent(fields.Member<JsonDictionary>("event")), ReadPoll(fields.Member<JsonDictionary>("poll"))};
}

} // namespace

Task<PollService::Polls> PollService::GetAll()
{
    const Task<Response> post = Post("all", Request::RequireAuth);
    const Response response = co_await post;
    Polls polls;
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<Engine::JsonList>("polls")))
        if (const auto poll = ReadRecord(*data, "Can't read a poll.", ReadPollAndEvent))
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
    const Task<Response> post = Post(subPath, Request::RequireAuth, std::move(arguments));
    const Response response = co_await post;
    Results results;
    for (const auto& [name, group] : response.Data() ? *response.Data() : JsonDictionary())
        for (const JsonDictionary* data : Helpers::ObjectsIn(group.As<Engine::JsonList>()))
            if (const auto result = ReadRecord(*data, "Can't read a poll's result.", ReadResult))
                results.push_back(*result);
    co_return results;
}

} // namespace Orvane
