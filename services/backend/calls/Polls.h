#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Questions to the players, from the game's content, and how they voted. A question may be there in several languages;
// its name and the order of its answers are the same in all, and so are its votes.
class Polls
{
public:
    Polls(Database& database, const Content& content, Routes& routes);

private:
    struct Poll
    {
        Time m_start;
        Time m_end;
        Engine::JsonDictionary m_event;
        Engine::JsonDictionary m_poll;
    };

    Engine::JsonDictionary ListAll(const Call& call);
    Engine::JsonDictionary GetResults(const Call& call);
    Engine::JsonDictionary GetStatus(const Call& call);
    Engine::JsonDictionary Vote(const Call& call);

    void CreateCounts();
    const Poll& PollOf(const Call& call) const;
    static std::int64_t CheckAnswer(const Poll& poll, const std::string& question, const Engine::JsonValue& answer);

    // The votes for each answer: of all, or of one user.
    Engine::JsonDictionary Count(const Call& call, std::optional<std::int64_t> user);

    Database& m_database;
    std::map<std::int64_t, Poll> m_polls; // By their event's id.
};

} // namespace Backend
