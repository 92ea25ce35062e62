#pragma once

#include "engine/time/DateTime.h"
#include "packages/orvane/users/User.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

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

// Who has signed in by an identity.
struct AuthResult
{
    std::shared_ptr<User> m_user;
    std::optional<Engine::DateTime> m_lastSeen;
    std::optional<Engine::DateTime> m_firstSeen;
    std::optional<std::int32_t> m_sessionCount;
};

} // namespace Orvane
