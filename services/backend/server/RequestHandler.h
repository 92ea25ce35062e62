#pragma once

#include "services/backend/calls/Accounts.h"
#include "services/backend/calls/Achievements.h"
#include "services/backend/calls/Blobs.h"
#include "services/backend/calls/Consents.h"
#include "services/backend/calls/Devices.h"
#include "services/backend/calls/Events.h"
#include "services/backend/calls/Inbox.h"
#include "services/backend/calls/Matches.h"
#include "services/backend/calls/Polls.h"
#include "services/backend/calls/Receipts.h"
#include "services/backend/calls/RemoteConfig.h"
#include "services/backend/calls/Subscriptions.h"
#include "services/backend/server/DiskSpace.h"
#include "services/backend/server/Nonces.h"
#include "services/backend/server/SharedState.h"
#include "services/backend/server/SpaceBudget.h"

#include <span>

namespace Backend
{

// A request on its way to its reply.
class PendingRequest
{
public:
    // Otherwise it would change something, and has to be finished where that is allowed.
    bool IsDone() const { return m_reply.has_value(); }
    std::string Reply() const;
    // The time that it has taken so far.
    std::chrono::nanoseconds Spent() const { return m_spent; }

private:
    friend class RequestHandler;
    explicit PendingRequest(FailureLog& failures) : m_failures(&failures) {}

    FailureLog* m_failures;
    std::string m_path;
    std::string m_origin;
    std::string m_language;
    Envelope m_envelope{};
    Accounts::Session m_session{};
    Time m_time = 0;
    bool m_isWritten = false; // And has to be completed.
    std::optional<Engine::JsonDictionary> m_reply{};
    std::chrono::nanoseconds m_spent{};
};

// Answers the calls of one thread, with all services and a connection to the database of its own. One handler of a
// server writes. However many others only read beside it, and see what was written before they began.
class RequestHandler
{
public:
    RequestHandler(const SharedState& shared, Database::Use use);

    // The user of the request's session, by its signature alone.
    std::optional<std::int64_t> FindSender(std::string_view body) const;

    bool MakesUsers(std::string_view path);

    // None of them throws. A request that isn't done yet is for the handler that writes, and then for any to complete.
    PendingRequest Begin(const Request& request);
    void Finish(std::span<PendingRequest* const> requests);
    void Complete(PendingRequest& pending);

    // Forgets some of what is out of date, within a few milliseconds. True when there is more. What fails waits for the
    // next time.
    bool Tidy();

private:
    template<class Act>
    void Answer(PendingRequest& pending, Act&& act) const;
    void Open(const Request& request, const Routes::Route& route, PendingRequest& pending);
    void TryToRead(Routes::Route& route, PendingRequest& pending);
    Engine::JsonDictionary Write(PendingRequest& pending);
    template<class Act>
    void Keep(const PendingRequest& pending, bool isVital, DiskSpace::Purpose purpose, Act&& act);
    static Call CallOf(const PendingRequest& pending);
    bool IsClockSure();

    const SharedState& m_shared;
    const bool m_isReader;

    // Since when the clock has gone evenly, and what it showed at the machine's beginning by that.
    std::chrono::seconds m_evenSince{};
    std::chrono::seconds m_clockAtStart{};

    Database m_database;
    SpaceBudget m_space;
    DiskSpace m_disk{m_shared.m_settings};
    Routes m_routes;
    Accounts m_accounts{
        m_database, m_shared.m_loginKey.m_text, m_shared.m_loginKey.m_isNew, m_shared.m_settings.m_askProvider,
        m_routes};
    Nonces m_nonces{m_database};
    Devices m_devices{m_database, m_accounts, m_routes};
    UserStates m_userStates{m_database, m_routes};
    PublicTexts m_publicTexts{m_database, m_routes};
    Blobs m_blobs{m_database, m_shared.m_loginKey.m_text, m_routes};
    RemoteConfig m_remoteConfig{m_database, m_shared.m_content, m_routes};
    Inbox m_inbox{m_database, m_shared.m_content, m_accounts, m_routes};
    Receipts m_receipts{m_database, m_routes};
    Subscriptions m_subscriptions{m_shared.m_loginKey.m_text, m_shared.m_content, m_routes};
    Consents m_consents{m_database, m_shared.m_content, m_routes};
    Rewards m_rewards{m_database, m_accounts, m_routes};
    Achievements m_achievements{m_database, m_shared.m_content, m_routes};
    Polls m_polls{m_database, m_shared.m_content, m_routes};
    Leaderboards m_leaderboards{m_database, m_shared.m_content, m_publicTexts, m_routes};
    Events m_events{m_shared.m_content, m_leaderboards, m_rewards, m_routes};
    Matches m_matches{m_database, m_leaderboards, m_routes};
};

} // namespace Backend
