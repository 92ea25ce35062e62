#pragma once

#include "services/backend/calls/Leaderboards.h"
#include "services/backend/calls/Rewards.h"

namespace Backend
{

// Limited-time events from the game's content, with leaderboards of their own. Who ended in a rewarded place may claim
// what stands on it once the event is over.
class Events
{
public:
    Events(const Content& content, Leaderboards& leaderboards, Rewards& rewards, Routes& routes);

private:
    struct Event
    {
        Time m_start;
        Time m_end;
        Engine::JsonDictionary m_description; // As it is sent.
    };

    Engine::JsonDictionary GetChanged(const Call& call);
    Engine::JsonDictionary GetByIds(const Call& call);
    Engine::JsonDictionary GetRankedReward(const Call& call);
    Engine::JsonDictionary SubmitScore(const Call& call);
    std::vector<const Leaderboards::Board*> BoardsOf(std::int64_t event) const;
    void
    AddList(Routes& routes, const std::string& name, std::function<bool(const Event& event, const Call& call)> isMeant);

    std::map<std::int64_t, Event> m_events;
    Leaderboards& m_leaderboards;
    Rewards& m_rewards;
};

} // namespace Backend
