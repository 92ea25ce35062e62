#pragma once

#include "engine/time/DateTime.h"
#include "packages/orvane/users/UserService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// Who a player is to an identity provider, with what proves it.
class AuthIdentity
{
public:
    static constexpr std::string_view FACEBOOK = "facebook";

    // What the platform's signature of a player consists of.
    struct AppleGameCentreParams
    {
        std::string m_publicKeyUrl;
        std::string m_appBundleId;
        std::string m_playerId;
        std::uint64_t m_timestamp = 0;
        std::string m_salt;
        std::string m_signature;
    };

    // The type is UserAuthService::GUID or FACEBOOK.
    static AuthIdentity FromToken(std::string_view authType, std::string authToken);
    static AuthIdentity FromAppleGameCentre(AppleGameCentreParams params);
    static AuthIdentity FromNetflix(std::string gamerProfileId, std::string netflixAccessToken);

private:
    friend class AuthService;

    // Remembers the first thing that isn't there.
    void Require(bool isGiven, std::string_view fault);
    // Otherwise logs why not.
    bool IsComplete() const;

    Engine::JsonDictionary m_arguments;
    std::string m_fault;
};

// The back-end's second way to accounts, for identities that the user service can't express. An incomplete identity is
// logged and not sent; then, and whenever the back-end refuses, the result is none.
class AuthService : public OnlineService
{
public:
    struct AuthResult
    {
        UserService::UserPointer m_user;
        std::optional<Engine::DateTime> m_lastSeen;
        std::optional<Engine::DateTime> m_firstSeen;
        std::optional<std::int32_t> m_sessionCount;
    };
    struct AttachResult
    {
        User m_user;
        std::string m_authType;
        std::string m_serviceId;
    };
    using Users = std::vector<User>;

    AuthService() : OnlineService("user", "v1") {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    Engine::Task<std::optional<User>> Create(AuthIdentity identity);

    // These two make the user the user service's current one, without its events.
    Engine::Task<std::optional<AuthResult>> Login(AuthIdentity identity, std::string platform);
    Engine::Task<std::optional<AuthResult>> Upgrade(AuthIdentity identity);

    Engine::Task<std::optional<AttachResult>> Attach(AuthIdentity identity);

    // The accounts that were used on a device.
    Engine::Task<std::optional<Users>> FindUsers(std::string udidType, std::string udid);
    Engine::Task<std::optional<Users>> Friends();

private:
    Engine::Task<std::optional<AuthResult>>
    SignIn(std::string_view subPath, std::uint32_t options, Engine::JsonDictionary arguments);

    UserService* m_userService = nullptr;
};

} // namespace Orvane
