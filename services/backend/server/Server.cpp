#include "services/backend/server/Server.h"

#include "engine/files/FolderLock.h"
#include "engine/files/SafeFile.h"
#include "engine/json/JSON.h"
#include "engine/text/ParseInteger.h"
#include "engine/time/ClockSource.h"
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
#include "services/backend/server/Ids.h"
#include "services/backend/server/Nonces.h"
#include "services/backend/server/Seal.h"

#include <cstdio>
#include <fstream>
#include <ranges>

namespace Backend
{

using Engine::JsonDictionary;
using Orvane::Error;

namespace
{

std::vector<int> ParseVersion(std::string_view text)
{
    std::vector<int> numbers;
    for (const auto part : std::views::split(text, '.'))
        numbers.push_back(Engine::ParseInteger<int>({part.begin(), part.end()}).value_or(0));
    return numbers;
}

std::optional<Engine::FolderLock> KeepOthersOut(const std::filesystem::path& folder)
{
    if (folder.empty())
        return std::nullopt;
    std::filesystem::create_directories(folder);
    std::optional<Engine::FolderLock> lock = Engine::FolderLock::Try(folder);
    if (!lock)
        throw std::runtime_error(folder.string() + " is used by another server");
    return lock;
}

Orvane::Deployment OpenDeployment(const ServerSettings& settings)
{
    if (settings.m_folder.empty())
        return Orvane::Deployment::Create(settings.m_address);
    const std::filesystem::path file = settings.m_folder / "deployment.json";
    Orvane::Deployment deployment =
        std::filesystem::exists(file) ? Orvane::Deployment::Read(file) : Orvane::Deployment::Create(settings.m_address);
    deployment.m_serverURL = settings.m_address; // It may have moved.
    deployment.Write(file);
    return deployment;
}

struct LoginKey
{
    std::string m_text;
    bool m_isNew;
};

// Not in the database, so that a copy of that alone lets nobody sign in.
LoginKey OpenLoginKey(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "login.key";
    std::string key;
    if (!folder.empty() && std::ifstream(file) >> key)
        return {std::move(key), false};
    key = MakeId();
    if (!folder.empty())
        Engine::WriteFileSafely(file, std::as_bytes(std::span(key)));
    return {std::move(key), true};
}

} // namespace

class Server::Desk
{
public:
    Desk(const ServerSettings& settings, const Engine::ClockSource& clock)
        : m_settings(settings),
          m_clock(clock),
          m_lock(KeepOthersOut(settings.m_folder)),
          m_deployment(OpenDeployment(settings)),
          m_loginKey(OpenLoginKey(settings.m_folder)),
          m_database(settings.m_folder.empty() ? "" : settings.m_folder / "backend.sqlite")
    {
        m_routes.Add(
            "/handshake", Access::Clients,
            [this](const Call&) {
                return JsonDictionary{{"address", m_settings.m_redirect}};
            });
        m_routes.Add("/time", Access::Clients, [](const Call& call) { return JsonDictionary{{"utc", call.m_time}}; });
    }

    const Orvane::Deployment& Deployment() const { return m_deployment; }

    JsonDictionary Answer(const Request& request);
    bool Tidy();

private:
    void CheckVersion(const JsonDictionary& arguments) const;
    Time Now() const
    {
        return (m_clock.UtcNow().Ticks() - Engine::DateTime::UnixEpochTicks) / Engine::DateTime::TicksPerSecond;
    }
    bool IsClockSure();

    const ServerSettings m_settings;
    const Engine::ClockSource& m_clock;
    const std::optional<Engine::FolderLock> m_lock;
    const Orvane::Deployment m_deployment;
    const Seal m_seal{m_deployment};
    const LoginKey m_loginKey;
    const std::vector<int> m_leastVersion = ParseVersion(m_settings.m_leastVersion);

    // Since when the clock has gone evenly, and what it showed at the machine's beginning by that.
    std::chrono::seconds m_evenSince{};
    std::chrono::seconds m_clockAtStart{};

    Database m_database;
    Routes m_routes;
    Content m_content{m_settings.m_content};

    Accounts m_accounts{m_database, m_loginKey.m_text, m_loginKey.m_isNew, m_settings.m_askProvider, m_routes};
    Nonces m_nonces{m_database};
    Devices m_devices{m_database, m_accounts, m_routes};
    UserStates m_userStates{m_database, m_routes};
    PublicTexts m_publicTexts{m_database, m_routes};
    Blobs m_blobs{m_database, m_loginKey.m_text, m_routes};
    RemoteConfig m_remoteConfig{m_content, m_routes};
    Inbox m_inbox{m_database, m_content, m_accounts, m_routes};
    Receipts m_receipts{m_database, m_routes};
    Subscriptions m_subscriptions{m_loginKey.m_text, m_content, m_routes};
    Consents m_consents{m_database, m_content, m_routes};
    Rewards m_rewards{m_database, m_accounts, m_routes};
    Achievements m_achievements{m_database, m_content, m_routes};
    Polls m_polls{m_database, m_content, m_routes};
    Leaderboards m_leaderboards{m_database, m_content, m_publicTexts, m_routes};
    Events m_events{m_content, m_leaderboards, m_rewards, m_routes};
    Matches m_matches{m_database, m_leaderboards, m_routes};
};

// A clock may be a year ahead for some seconds, and what is deleted then doesn't come back with the right time.
bool Server::Desk::IsClockSure()
{
    using namespace std::chrono_literals;
    const auto passed = std::chrono::floor<std::chrono::seconds>(m_clock.Monotonic());
    const std::chrono::seconds clockAtStart = std::chrono::seconds(Now()) - passed;
    if (std::chrono::abs(clockAtStart - m_clockAtStart) > 1min)
    {
        m_clockAtStart = clockAtStart;
        m_evenSince = passed;
    }
    return passed - m_evenSince >= 1h;
}

bool Server::Desk::Tidy()
{
    constexpr int Most = 200;
    constexpr Time Delay = 3 * 24 * 60 * 60;
    if (!IsClockSure())
        return false;
    const Time now = Now() - Delay;
    int dropped = m_accounts.Tidy(now, Most);
    dropped += m_nonces.Tidy(now, Most - dropped); // Also of the sessions that ended just now.
    dropped += m_inbox.Tidy(now, Most - dropped);
    dropped += m_matches.Tidy(now, Most - dropped);
    dropped += m_leaderboards.Tidy(now, Most - dropped);
    return dropped >= Most;
}

JsonDictionary Server::Desk::Answer(const Request& request)
{
    const Routes::Route* route = m_routes.Find(request.m_path);
    if (!route)
        throw Refusal(Error::Unknown, "There is no such path");
    const Envelope envelope = route->m_access == Access::Everyone ? m_seal.OpenUnsigned(request) : m_seal.Open(request);
    const auto& [arguments, nonce] = envelope;
    CheckVersion(arguments);
    Accounts::Session session;
    if (route->m_access == Access::Players)
        session = m_accounts.FindSession(arguments.Get<std::string>("session_id"), Now());
    const std::string_view language = request.m_language.substr(0, request.m_language.find_first_of(",;"));
    const Call call{arguments, Now(), session.m_user, language};
    try
    {
        return m_database.Transact(
            [&]
            {
                if (!m_nonces.Take(nonce, session.m_digest, call.m_time))
                    throw Refusal(Error::Unknown, "The request came before");
                return route->m_handler(call);
            });
    }
    catch (...)
    {
        m_nonces.Take(nonce, session.m_digest, call.m_time); // A refusal is no reason to let it come again.
        throw;
    }
}

void Server::Desk::CheckVersion(const JsonDictionary& arguments) const
{
    // Lists that are sent to all applications can be had without one.
    const auto* version = arguments.Find<std::string>("app_version");
    if (version && ParseVersion(*version) < m_leastVersion)
        throw Refusal(Error::OldAppVersion, "The application has to be upgraded");
}

Server::Server(const ServerSettings& settings, const Engine::ClockSource& clock)
    : m_desk(std::make_unique<Desk>(settings, clock))
{
}
Server::~Server() = default;

const Orvane::Deployment& Server::Deployment() const
{
    return m_desk->Deployment();
}

bool Server::Tidy()
try
{
    return m_desk->Tidy();
}
catch (const std::exception& error) // A full disk, perhaps.
{
    std::fprintf(stderr, "Tidying failed: %s\n", error.what());
    return false;
}

std::string Server::Answer(const Request& request)
{
    const auto refuse = [](Error code, const char* reason)
    {
        const JsonDictionary error{{"code", std::int32_t(code)}, {"message", reason}};
        return Engine::JSON::Serialise(JsonDictionary{{"error", error}});
    };
    try
    {
        return Engine::JSON::Serialise(m_desk->Answer(request), {.m_disableCharacterReEncoding = true});
    }
    catch (const Refusal& refusal)
    {
        return refuse(refusal.Code(), refusal.what());
    }
    catch (const Engine::JsonError& error)
    {
        return refuse(Error::Unknown, error.what());
    }
    catch (const std::invalid_argument& error) // A text that is none.
    {
        return refuse(Error::Unknown, error.what());
    }
    catch (const std::overflow_error&) // A number that doesn't fit what it is for.
    {
        return refuse(Error::Unknown, "A number is out of range");
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%.*s: %s\n", int(request.m_path.size()), request.m_path.data(), error.what());
        return refuse(Error::InternalError, "The server failed");
    }
}

} // namespace Backend
