#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/orvane/users/User.h"

#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// Lets players prove who they are to one identity provider. A game derives one for each provider that it offers, and
// lists them in the AuthServiceManager of its scene.
class AuthServiceHandler : public Engine::Component
{
public:
    // As the back-end names the provider.
    virtual std::string_view AuthServiceName() const = 0;

    // The token that proves it, or an empty text. With presentUi, the provider may ask the player.
    virtual Engine::Task<std::string> AuthenticateUser(bool presentUi) = 0;

    // The provider took this token back.
    Engine::Event<const std::string&> AuthTokenInvalidated;
};

// For anonymous accounts, whose token the back-end itself issued. It only tells that they are possible.
class GUIDAuthHandler : public AuthServiceHandler
{
public:
    std::string_view AuthServiceName() const override { return UserAuthService::GUID; }
    Engine::Task<std::string> AuthenticateUser(bool) override { co_return "0"; }

    static void Describe(Engine::TypeBuilder<GUIDAuthHandler>& type);
};

class AuthServiceManager : public Core::Singleton<AuthServiceManager>
{
public:
    // Null when the game doesn't offer that provider.
    AuthServiceHandler* GetAuthService(std::string_view serviceName) const;

    // By which provider, and which token. A player who signed in with it is signed out.
    Engine::Event<const std::string&, const std::string&> AuthTokenInvalidated;

    std::vector<Engine::Ref<AuthServiceHandler>> m_authServiceHandlers;

    void OnStart() override;
    static void Describe(Engine::TypeBuilder<AuthServiceManager>& type);

private:
    void OnAuthInvalidated(const std::string& authServiceName, const std::string& authToken) const;
};

} // namespace Orvane
