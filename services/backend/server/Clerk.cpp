#include "services/backend/server/Clerk.h"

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

// That it has worked, however busy the machine is.
std::chrono::nanoseconds TimeOfThread()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

} // namespace

std::string Errand::Reply() const
try
{
    return Engine::JSON::Serialise(*m_reply, {.m_disableCharacterReEncoding = true});
}
catch (const std::exception& error) // Something in the database that is no text.
{
    m_failures->Tell(m_path, error.what());
    return Engine::JSON::Serialise(Refuse(Error::InternalError, "The server failed"));
}

Clerk::Clerk(const Premises& premises, Database::Use use)
    : m_premises(premises),
      m_isReader(use == Database::Use::Read),
      m_database(premises.DatabaseFile(), use)
{
    m_routes.Add(
        "/handshake", Access::Clients,
        [this](const Call&) {
            return JsonDictionary{{"address", m_premises.m_settings.m_redirect}};
        });
    m_routes.Add("/time", Access::Clients, [](const Call& call) { return JsonDictionary{{"utc", call.m_time}}; });
}

std::optional<std::int64_t> Clerk::FindSender(std::string_view body) const
{
    constexpr std::string_view Key = R"("session_id":")";
    constexpr std::size_t LongestId = 256;
    const std::size_t place = body.rfind(Key);
    if (place == std::string_view::npos)
        return std::nullopt;
    const std::string_view id = body.substr(place + Key.size(), LongestId);
    return m_accounts.OwnerOfSession(id.substr(0, id.find('"')));
}

bool Clerk::MakesUsers(std::string_view path)
{
    const Routes::Route* route = m_routes.Find(path);
    return route && route->m_makesUsers;
}

template<class Act>
void Clerk::Answer(Errand& errand, Act&& act) const
{
    const std::chrono::nanoseconds begin = TimeOfThread();
    try
    {
        act();
    }
    catch (const Refusal& refusal)
    {
        errand.m_reply = Refuse(refusal.Code(), refusal.what());
    }
    catch (const Engine::JsonError& error)
    {
        errand.m_reply = Refuse(Error::Unknown, error.what());
    }
    catch (const std::invalid_argument& error) // A text that is none.
    {
        errand.m_reply = Refuse(Error::Unknown, error.what());
    }
    catch (const std::overflow_error&) // A number that doesn't fit what it is for.
    {
        errand.m_reply = Refuse(Error::Unknown, "A number is out of range");
    }
    catch (const std::exception& error)
    {
        m_premises.m_failures.Tell(errand.m_path, error.what());
        errand.m_reply = Refuse(Error::InternalError, "The server failed");
    }
    errand.m_spent += TimeOfThread() - begin;
}

Errand Clerk::Begin(const Request& request)
{
    Errand errand(m_premises.m_failures);
    errand.m_path = request.m_path;
    errand.m_origin = request.m_origin;
    errand.m_language = request.m_language.substr(0, request.m_language.find_first_of(",;"));
    Answer(
        errand,
        [&]
        {
            Routes::Route* route = m_routes.Find(request.m_path);
            if (!route)
                throw Refusal(Error::Unknown, "There is no such path");
            Open(request, *route, errand);
            if (m_isReader && !route->m_writes)
                TryToRead(*route, errand);
        });
    return errand;
}

void Clerk::Open(const Request& request, const Routes::Route& route, Errand& errand)
{
    const Seal& seal = m_premises.m_seal;
    errand.m_envelope = route.m_access == Access::Everyone ? seal.OpenUnsigned(request) : seal.Open(request);
    const JsonDictionary& arguments = errand.m_envelope.m_arguments;

    // Lists that are sent to all applications can be had without a version.
    const auto* version = arguments.Find<std::string>("app_version");
    if (version && ParseVersion(*version) < m_premises.m_leastVersion)
        throw Refusal(Error::OldAppVersion, "The application has to be upgraded");
    errand.m_time = m_premises.Now();
    if (route.m_access == Access::Players)
        errand.m_session = m_accounts.FindSession(arguments.Get<std::string>("session_id"), errand.m_time);
    if (!m_premises.m_nonces.Take(errand.m_envelope.m_nonce))
        throw Refusal(Error::Unknown, "The request came before");
}

// Which calls write shows when they first do.
void Clerk::TryToRead(Routes::Route& route, Errand& errand)
try
{
    errand.m_reply = m_database.Look([&] { return route.m_handler(CallOf(errand)); });
}
catch (const MayNotWrite&)
{
    route.m_writes = true;
}

Call Clerk::CallOf(const Errand& errand)
{
    return {errand.m_envelope.m_arguments, errand.m_time, errand.m_session.m_user, errand.m_language};
}

// Many together cost little more than one. Each takes place as a whole or not at all.
void Clerk::Finish(std::span<Errand* const> errands)
try
{
    m_database.Transact(
        [&]
        {
            for (Errand* errand : errands)
            {
                Answer(*errand, [&] { errand->m_reply = Write(*errand); });
                if (!m_database.IsInTransaction())
                    throw DatabaseError("A transaction has ended early");
            }
            return true;
        });
    if (m_premises.DatabaseFile().empty()) // Nobody else can.
        for (Errand* errand : errands)
            Complete(*errand);
}
catch (const std::exception& error) // A full disk, perhaps.
{
    m_premises.m_failures.Tell("Writing failed", error.what());
    for (Errand* errand : errands)
    {
        errand->m_reply = Refuse(Error::InternalError, "The server failed");
        errand->m_isWritten = false;
    }
}

// All or nothing, and only for who has space left. Staff may write to all players there are.
template<class Act>
auto Clerk::Keep(const Errand& errand, Act&& act)
{
    return m_database.TransactWithin(
        [&]
        {
            const std::int64_t sizeBefore = m_database.Size();
            auto result = act();
            const std::int64_t growth = m_database.Size() - sizeBefore;
            const std::int64_t user = errand.m_session.m_user;
            if (!m_space.Take(user, errand.m_origin, growth, m_premises.m_clock.Monotonic()) &&
                !m_accounts.IsStaff(user))
                throw Refusal(Error::Unknown, "The server keeps enough of this player, or of all who are there");
            return result;
        });
}

JsonDictionary Clerk::Write(Errand& errand)
{
    if (!Keep(
            errand, [&] { return m_nonces.Take(errand.m_envelope.m_nonce, errand.m_session.m_digest, errand.m_time); }))
        throw Refusal(Error::Unknown, "The request came before");
    const Routes::Route& route = *m_routes.Find(errand.m_path);
    JsonDictionary reply = Keep(errand, [&] { return route.m_handler(CallOf(errand)); });
    errand.m_isWritten = true;
    return reply;
}

void Clerk::Complete(Errand& errand)
{
    const Routes::Route* route = std::exchange(errand.m_isWritten, false) ? m_routes.Find(errand.m_path) : nullptr;
    if (route && route->m_completion)
        Answer(errand, [&] { route->m_completion(CallOf(errand), *errand.m_reply); });
}

// A clock may be a year ahead for some seconds, and what is deleted then doesn't come back with the right time.
bool Clerk::IsClockSure()
{
    using namespace std::chrono_literals;
    const auto passed = std::chrono::floor<std::chrono::seconds>(m_premises.m_clock.Monotonic());
    const std::chrono::seconds clockAtStart = std::chrono::seconds(m_premises.Now()) - passed;
    if (std::chrono::abs(clockAtStart - m_clockAtStart) > 1min)
    {
        m_clockAtStart = clockAtStart;
        m_evenSince = passed;
    }
    return passed - m_evenSince >= 1h;
}

bool Clerk::Tidy()
try
{
    constexpr int Most = 200;
    constexpr Time Delay = 3 * 24 * 60 * 60;
    if (!IsClockSure())
        return false;
    const Time now = m_premises.Now() - Delay;
    int dropped = m_accounts.Tidy(now, Most);
    dropped += m_nonces.Tidy(now, Most - dropped); // Also of the sessions that ended just now.
    dropped += m_inbox.Tidy(now, Most - dropped);
    dropped += m_matches.Tidy(now, Most - dropped);
    dropped += m_leaderboards.Tidy(now, Most - dropped);
    return dropped >= Most;
}
catch (const std::exception& error) // A full disk, perhaps.
{
    m_premises.m_failures.Tell("Tidying failed", error.what());
    return false;
}

} // namespace Backend
