#include "services/backend/server/RequestHandler.h"

#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"

#include <cstdio>
#include <ctime>

namespace Backend
{

using Engine::JsonDictionary;
using Orvane::Error;

namespace
{

JsonDictionary Refuse(Error code, const char* reason)
{
    return {{"error", JsonDictionary{{"code", std::int32_t(code)}, {"message", reason}}}};
}

// Who has signed in. Before the reply, that's a stranger.
std::int64_t UserIn(const JsonDictionary& reply)
{
    const auto* login = reply.Find<JsonDictionary>("login");
    const auto* user = login ? login->Find<JsonDictionary>("user") : nullptr;
    return user ? user->Get<std::int64_t>("id") : 0;
}

// The processor's time that this thread has taken, however busy the machine is.
std::chrono::nanoseconds TimeOfThread()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

} // namespace

std::string PendingRequest::Reply() const
try
{
    return Engine::JSON::Serialise(*m_reply, {.m_disableCharacterReEncoding = true});
}
catch (const std::exception& error) // Something in the database that is no text.
{
    m_failures->Tell(m_path, error.what());
    return Engine::JSON::Serialise(Refuse(Error::InternalError, "The server failed"));
}

RequestHandler::RequestHandler(const SharedState& shared, Database::Use use)
    : m_shared(shared),
      m_isReader(use == Database::Use::Read),
      m_database(shared.DatabaseFile(), use)
{
    m_routes.Add(
        "/handshake", Access::Clients,
        [this](const Call&) {
            return JsonDictionary{{"address", m_shared.m_settings.m_redirect}};
        });
    m_routes.Add("/time", Access::Clients, [](const Call& call) { return JsonDictionary{{"utc", call.m_time}}; });
}

std::optional<std::int64_t> RequestHandler::FindSender(std::string_view body) const
{
    constexpr std::string_view Key = R"("session_id":")";
    constexpr std::size_t LongestId = 256;
    const std::size_t place = body.rfind(Key);
    if (place == std::string_view::npos)
        return std::nullopt;
    const std::string_view id = body.substr(place + Key.size(), LongestId);
    return m_accounts.OwnerOfSession(id.substr(0, id.find('"')));
}

bool RequestHandler::MakesUsers(std::string_view path)
{
    const Routes::Route* route = m_routes.Find(path);
    return route && route->m_makesUsers;
}

template<class Act>
void RequestHandler::Answer(PendingRequest& pending, Act&& act) const
{
    const std::chrono::nanoseconds begin = TimeOfThread();
    try
    {
        act();
    }
    catch (const Refusal& refusal)
    {
        pending.m_reply = Refuse(refusal.Code(), refusal.what());
    }
    catch (const Engine::JsonError& error)
    {
        pending.m_reply = Refuse(Error::Unknown, error.what());
    }
    catch (const std::invalid_argument& error) // A text that is none.
    {
        pending.m_reply = Refuse(Error::Unknown, error.what());
    }
    catch (const std::overflow_error&) // A number that doesn't fit what it is for.
    {
        pending.m_reply = Refuse(Error::Unknown, "A number is out of range");
    }
    catch (const std::exception& error)
    {
        m_shared.m_failures.Tell(pending.m_path, error.what());
        pending.m_reply = Refuse(Error::InternalError, "The server failed");
    }
    pending.m_spent += TimeOfThread() - begin;
}

PendingRequest RequestHandler::Begin(const Request& request)
{
    PendingRequest pending(m_shared.m_failures);
    pending.m_path = request.m_path;
    pending.m_origin = request.m_origin;
    pending.m_language = request.m_language.substr(0, request.m_language.find_first_of(",;"));
    Answer(
        pending,
        [&]
        {
            Routes::Route* route = m_routes.Find(request.m_path);
            if (!route)
                throw Refusal(Error::Unknown, "There is no such path");
            Open(request, *route, pending);
            if (m_isReader && !route->m_writes && !route->m_completion) // Only what was written is completed.
                TryToRead(*route, pending);
        });
    return pending;
}

void RequestHandler::Open(const Request& request, const Routes::Route& route, PendingRequest& pending)
{
    const Seal& seal = m_shared.m_seal;
    pending.m_envelope = route.m_access == Access::Everyone ? seal.OpenUnsigned(request) : seal.Open(request);
    const JsonDictionary& arguments = pending.m_envelope.m_arguments;

    // Lists that are sent to all applications can be had without a version.
    const auto* version = arguments.Find<std::string>("app_version");
    if (version && ParseVersion(*version) < m_shared.m_leastVersion)
        throw Refusal(Error::OldAppVersion, "The application has to be upgraded");
    pending.m_time = m_shared.Now();
    if (route.m_access == Access::Players)
        pending.m_session = m_accounts.FindSession(arguments.Get<std::string>("session_id"), pending.m_time);
    if (!m_shared.m_nonces.Take(pending.m_envelope.m_nonce))
        throw Refusal(Error::Unknown, "The request came before");
}

// Which calls write shows when they first do.
void RequestHandler::TryToRead(Routes::Route& route, PendingRequest& pending)
try
{
    pending.m_reply = m_database.Look([&] { return route.m_handler(CallOf(pending)); });
}
catch (const MayNotWrite&)
{
    route.m_writes = true;
}

Call RequestHandler::CallOf(const PendingRequest& pending)
{
    return {pending.m_envelope.m_arguments, pending.m_time, pending.m_session.m_user, pending.m_language};
}

// Many together cost little more than one. Each takes place as a whole or not at all.
void RequestHandler::Finish(std::span<PendingRequest* const> requests)
try
{
    m_database.Transact(
        [&]
        {
            for (PendingRequest* pending : requests)
            {
                Answer(*pending, [&] { pending->m_reply = Write(*pending); });
                if (!m_database.IsInTransaction())
                    throw DatabaseError("A transaction has ended early");
            }
            return true;
        });
    if (m_shared.DatabaseFile().empty()) // Nobody else can.
        for (PendingRequest* pending : requests)
            Complete(*pending);
}
catch (const std::exception& error) // A full disk, perhaps.
{
    m_shared.m_failures.Tell("Writing failed", error.what());
    for (PendingRequest* pending : requests)
    {
        pending->m_reply = Refuse(Error::InternalError, "The server failed");
        pending->m_isWritten = false;
    }
}

// All or nothing, and only when the user whom it returns has space left, and the disk. Staff may write to all players
// there are.
template<class Act>
void RequestHandler::Keep(const PendingRequest& pending, bool isVital, DiskSpace::Purpose purpose, Act&& act)
{
    m_database.TransactWithin(
        [&]
        {
            const std::int64_t sizeBefore = m_database.Size();
            const std::int64_t fileSizeBefore = m_database.FileSize();
            const std::int64_t user = act();
            const std::int64_t growth = m_database.Size() - sizeBefore;
            const bool needsDisk = growth > 0 && m_database.FileSize() > fileSizeBefore;
            const auto now = m_shared.m_clock.Monotonic();
            const bool hasSpace = (!needsDisk || m_disk.IsFor(purpose, now)) &&
                                  m_space.Take(user, pending.m_origin, growth, isVital, now);
            if (!hasSpace && !m_accounts.IsStaff(user))
                throw Refusal(Error::Unknown, "The server keeps enough of this player, or of all who are there");
            return true;
        });
}

JsonDictionary RequestHandler::Write(PendingRequest& pending)
{
    const Routes::Route& route = *m_routes.Find(pending.m_path);
    const std::int64_t user = pending.m_session.m_user;
    using enum DiskSpace::Purpose;
    const DiskSpace::Purpose purpose = user == 0 ? SignIn : route.m_isVital ? Vital : Other;
    const auto takeNonce = [&]
    {
        if (!m_nonces.Take(pending.m_envelope.m_nonce, pending.m_session.m_digest, pending.m_time))
            throw Refusal(Error::Unknown, "The request came before");
        return user;
    };
    // What players are refused can't come again either. Strangers who are refused leave nothing behind, however many
    // tokens they make up.
    if (user != 0)
        Keep(pending, route.m_isVital, Vital, takeNonce); // Or they couldn't change what is there.
    JsonDictionary reply;
    Keep(
        pending, route.m_isVital, purpose,
        [&]
        {
            if (user == 0)
                takeNonce();
            reply = route.m_handler(CallOf(pending));
            return user != 0 ? user : UserIn(reply);
        });
    pending.m_isWritten = true;
    return reply;
}

void RequestHandler::Complete(PendingRequest& pending)
{
    const Routes::Route* route = std::exchange(pending.m_isWritten, false) ? m_routes.Find(pending.m_path) : nullptr;
    if (route && route->m_completion)
        Answer(pending, [&] { route->m_completion(CallOf(pending), *pending.m_reply); });
}

// A clock may be a year ahead for some seconds, and what is deleted then doesn't come back with the right time.
bool RequestHandler::IsClockSure()
{
    using namespace std::chrono_literals;
    const auto passed = std::chrono::floor<std::chrono::seconds>(m_shared.m_clock.Monotonic());
    const std::chrono::seconds clockAtStart = std::chrono::seconds(m_shared.Now()) - passed;
    if (std::chrono::abs(clockAtStart - m_clockAtStart) > 1min)
    {
        m_clockAtStart = clockAtStart;
        m_evenSince = passed;
    }
    return passed - m_evenSince >= 1h;
}

bool RequestHandler::Tidy()
try
{
    constexpr int Most = 20;
    constexpr Time Delay = 3 * 24 * 60 * 60;
    if (!IsClockSure())
        return false;
    const Time now = m_shared.Now() - Delay;
    int dropped = m_accounts.Tidy(now, Most);
    dropped += m_nonces.Tidy(now, Most - dropped); // Also of the sessions that ended just now.
    dropped += m_inbox.Tidy(now, Most - dropped);
    dropped += m_matches.Tidy(now, Most - dropped);
    dropped += m_leaderboards.Tidy(now, Most - dropped);
    return dropped >= Most;
}
catch (const std::exception& error) // A full disk, perhaps.
{
    m_shared.m_failures.Tell("Tidying failed", error.what());
    return false;
}

} // namespace Backend
