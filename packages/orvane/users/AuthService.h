#pragma once

#include "packages/orvane/users/UserService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// The back-end's second way to accounts, for identities that the user service can't express. An incomplete identity is
// logged and not sent; then, and whenever the back-end refuses, the result is none.
class AuthService : public OnlineService
{
public:
    using AuthResult = Orvane::AuthResult;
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
