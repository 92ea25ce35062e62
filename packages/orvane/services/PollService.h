#pragma once

#include "engine/objects/Archive.h"
#include "engine/time/DateTime.h"
#include "packages/orvane/users/AUserBasedService.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

namespace PollServiceModel
{

// While the poll is open.
struct Event
{
    std::int32_t m_id = 0;
    std::string m_name;
    Engine::DateTime m_startTime;
    Engine::DateTime m_endTime;
    std::string m_data;
    std::string m_meta;

    void Visit(Engine::Archive& archive);
};

struct Question
{
    std::string m_language;
    std::string m_name;
    std::vector<std::string> m_responses; // That one may choose.

    void Visit(Engine::Archive& archive);
};

struct QuestionAndResult : Question
{
    std::vector<std::int32_t> m_results; // One for each response.

    void Visit(Engine::Archive& archive);
};

struct Poll
{
    std::int32_t m_id = 0;
    std::string m_name;
    std::vector<Question> m_questions;
    std::optional<Engine::DateTime> m_completionDate;

    void Visit(Engine::Archive& archive);
};

struct PollAndEvent
{
    Event m_event;
    Poll m_poll;

    void Visit(Engine::Archive& archive);
};

} // namespace PollServiceModel

// Polls among the players. What can't be read is logged and left out; without an answer there is nothing.
class PollService : public AUserBasedService
{
public:
    using Polls = std::vector<PollServiceModel::PollAndEvent>;
    using Results = std::vector<PollServiceModel::QuestionAndResult>;

    PollService() : AUserBasedService("poll", "v1.2") {}

    Engine::Task<Polls> GetAll();
    Engine::Task<Results> GetResult(std::int32_t eventId);
    // Without a user, the player's own.
    Engine::Task<Results> GetUserResponse(std::int32_t eventId, std::optional<std::int64_t> userId = {});
    // Ends with the results that the vote led to.
    Engine::Task<Results> Vote(std::int32_t eventId, std::map<std::string, std::int32_t> response);

private:
    Engine::Task<Results> PostForResults(std::string_view subPath, Engine::JsonDictionary arguments);
};

} // namespace Orvane
