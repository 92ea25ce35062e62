#pragma once

#include "services/backend/calls/Accounts.h"
#include "services/backend/server/Content.h"

namespace Backend
{

// Messages for all players, from the game's content, and for single ones.
//
// Marking a message read takes it out of the inbox: whoever gives a gift does so after that, on one device only.
class Inbox
{
public:
    Inbox(Database& database, const Content& content, Accounts& accounts, Routes& routes);

    // Drops some of what nobody can read any more. Returns how much.
    int Tidy(Time now, int most);

private:
    Engine::JsonDictionary Get(const Call& call);
    Engine::JsonDictionary GetInOneList(const Call& call);
    Engine::JsonDictionary MarkRead(const Call& call);
    Engine::JsonDictionary Send(const Call& call);

    void RequireSpace(const Call& call, std::int64_t recipient);
    Engine::JsonList MessagesForAll(const Call& call) const;
    Engine::JsonList MessagesOf(const Call& call, bool withRead);

    Database& m_database;
    Accounts& m_accounts;
    std::vector<Engine::JsonDictionary> m_messagesForAll;
};

} // namespace Backend
