#include "packages/orvane/users/AuthService.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"
#include "packages/orvane/core/Records.h"

#include <stdexcept>

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

namespace
{

constexpr std::string_view Unreadable = "Account intantiation fails.";

// What a sign-in tells beside the user.
struct Session
{
    std::string m_id;
    std::optional<Engine::DateTime> m_lastSeen;
    std::optional<Engine::DateTime> m_firstSeen;
    std::optional<std::int32_t> m_count;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("session_id", m_id);
        VisitOptional(archive, "last_seen", m_lastSeen);
        VisitOptional(archive, "first_seen", m_firstSeen);
        VisitOptional(archive, "session_count", m_count);
    }
};

struct Binding
{
    std::string m_sessionId;
    std::string m_authType;
    std::string m_serviceId;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("session_id", m_sessionId);
        archive.Require("service_type", m_authType);
        archive.Require("service_id", m_serviceId);
    }
};

User ReadUser(const JsonDictionary& data)
{
    const auto* account = data.Find<JsonDictionary>("user");
    std::optional<User> user = account ? User::Load(*account) : std::nullopt;
    if (!user)
        throw std::invalid_argument("There is no account.");
    return *std::move(user);
}

AuthService::AuthResult ReadAuthResult(const JsonDictionary& data)
{
    const auto user = std::make_shared<User>(ReadUser(data));
    const auto session = ReadRecord<Session>(data);
    user->m_sessionId = session.m_id;
    return {user, session.m_lastSeen, session.m_firstSeen, session.m_count};
}

AuthService::AttachResult ReadAttachResult(const JsonDictionary& data)
{
    const auto binding = ReadRecord<Binding>(data);
    AuthService::AttachResult result{ReadUser(data), binding.m_authType, binding.m_serviceId};
    result.m_user.m_sessionId = binding.m_sessionId;
    return result;
}

// One bad account makes the whole list unusable.
std::optional<AuthService::Users> ReadUsers(const Engine::JsonList* list)
{
    if (!list)
        return std::nullopt;
    AuthService::Users users;
    for (const JsonDictionary* data : Helpers::ObjectsIn(list))
        if (std::optional<User> user = User::Load(*data))
            users.push_back(*std::move(user));
    if (users.size() == list->size())
        return users;
    Core::Log::Error(LogID::ORVANE, "{0} Data={1}", Unreadable, Helpers::ToLogText(*list));
    return std::nullopt;
}

} // namespace

// ---- Identities ----------------------------------------------------------------------------------------------------

void AuthIdentity::Require(bool isGiven, std::string_view fault)
{
    if (!isGiven && m_fault.empty())
        m_fault = fault;
}

bool AuthIdentity::IsComplete() const
{
    if (!m_fault.empty())
        Core::Log::Error(LogID::ORVANE, m_fault);
    return m_fault.empty();
}

AuthIdentity AuthIdentity::FromToken(std::string_view authType, std::string authToken)
{
    AuthIdentity identity;
    identity.Require(!authToken.empty(), "Authentication token is not given.");
    identity.Require(
        authType == UserAuthService::GUID || authType == FACEBOOK,
        Engine::Format("Authentication type must be {0} or {1}.", UserAuthService::GUID, FACEBOOK));
    JsonDictionary payload{{"token", std::move(authToken)}};
    identity.m_arguments = {{"type", authType}, {"payload", std::move(payload)}};
    return identity;
}

AuthIdentity AuthIdentity::FromAppleGameCentre(AppleGameCentreParams params)
{
    AuthIdentity identity;
    identity.Require(!params.m_publicKeyUrl.empty(), "Public key URL is not given.");
    identity.Require(!params.m_appBundleId.empty(), "App bundle ID is not given.");
    identity.Require(!params.m_playerId.empty(), "Player ID is not given.");
    identity.Require(params.m_timestamp != 0, "Timestamp is wrong.");
    identity.Require(!params.m_salt.empty(), "Salt is not given.");
    identity.Require(!params.m_signature.empty(), "Signature is not given.");
    JsonDictionary payload{
        {"public_key_url", std::move(params.m_publicKeyUrl)},
        {"bundle_id", std::move(params.m_appBundleId)},
        {"player_id", std::move(params.m_playerId)},
        {"timestamp", params.m_timestamp},
        {"salt", std::move(params.m_salt)},
        {"signature", std::move(params.m_signature)}};
    identity.m_arguments = {{"type", "apple_game_centre"}, {"payload", std::move(payload)}};
    return identity;
}

AuthIdentity AuthIdentity::FromNetflix(std::string gamerProfileId, std::string netflixAccessToken)
{
    AuthIdentity identity;
    identity.Require(!gamerProfileId.empty(), "gamerProfileId must be set!");
    identity.Require(!netflixAccessToken.empty(), "netflixAccessToken must be set!");
    JsonDictionary payload{
        {"gamerProfileId", std::move(gamerProfileId)}, {"netflixAccessToken", std::move(netflixAccessToken)}};
    identity.m_arguments = {{"type", "netflix"}, {"payload", std::move(payload)}};
    return identity;
}

// ---- Accounts ------------------------------------------------------------------------------------------------------

void AuthService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    m_userService = serviceManager.GetService<UserService>();
}

Task<std::optional<User>> AuthService::Create(AuthIdentity identity)
{
    if (!identity.IsComplete())
        co_return std::nullopt;
    const Response response = co_await Post("create", Request::None, std::move(identity.m_arguments));
    if (!response.Data())
        co_return std::nullopt;
    co_return TryRead(*response.Data(), Unreadable, ReadUser);
}

Task<std::optional<AuthService::AuthResult>> AuthService::Login(AuthIdentity identity, std::string platform)
{
    identity.Require(!platform.empty(), "Platform is not given.");
    if (!identity.IsComplete())
        co_return std::nullopt;
    identity.m_arguments["platform"] = std::move(platform);
    co_return co_await SignIn("login", Request::None, std::move(identity.m_arguments));
}

Task<std::optional<AuthService::AuthResult>> AuthService::Upgrade(AuthIdentity identity)
{
    if (!identity.IsComplete())
        co_return std::nullopt;
    co_return co_await SignIn("upgrade", Request::RequireAuth, std::move(identity.m_arguments));
}

Task<std::optional<AuthService::AuthResult>>
AuthService::SignIn(std::string_view subPath, std::uint32_t options, JsonDictionary arguments)
{
    const Response response = co_await Post(subPath, options, std::move(arguments));
    const auto* login = response.Find<JsonDictionary>("login");
    if (!login)
        co_return std::nullopt;
    const std::optional<AuthResult> result = TryRead(*login, Unreadable, ReadAuthResult);
    if (result && m_userService)
        m_userService->ReplaceCurrentUser(result->m_user);
    co_return result;
}

Task<std::optional<AuthService::AttachResult>> AuthService::Attach(AuthIdentity identity)
{
    if (!identity.IsComplete())
        co_return std::nullopt;
    const Response response = co_await Post("attach", Request::RequireAuth, std::move(identity.m_arguments));
    const auto* bind = response.Find<JsonDictionary>("bind");
    if (!bind)
        co_return std::nullopt;
    co_return TryRead(*bind, Unreadable, ReadAttachResult);
}

Task<std::optional<AuthService::Users>> AuthService::FindUsers(std::string udidType, std::string udid)
{
    if (udid.empty() || udidType.empty())
    {
        Core::Log::Error(
            LogID::ORVANE,
            udid.empty() ? "Device ID (UDID) is not given." : "Device ID type (UDID type) is not given.");
        co_return std::nullopt;
    }
    JsonDictionary device{{"id", std::move(udid)}, {"type", std::move(udidType)}};
    const Response response = co_await Post("device/find", Request::None, {{"device", std::move(device)}});
    co_return ReadUsers(response.Find<Engine::JsonList>("users"));
}

Task<std::optional<AuthService::Users>> AuthService::Friends()
{
    const Response response = co_await Post("friends", Request::RequireAuth);
    co_return ReadUsers(response.Find<Engine::JsonList>("friends"));
}

} // namespace Orvane
