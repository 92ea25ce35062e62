#pragma once

#include "packages/orvane/login/AuthServiceManager.h"
#include "packages/orvane/users/UserService.h"

#include <optional>
#include <string>

// The ways to sign in that take several steps. Each is a plain sequence of calls to the user service and the identity
// providers; a game that needs another one writes it the same way.
//
//     const UserLogin::Result result = co_await UserLogin::SignInWith({users, providers}, "google");
namespace Orvane::UserLogin
{

struct Services
{
    UserService& m_users;
    const AuthServiceManager& m_providers;
};

struct Result
{
    bool m_success = false;
    UserService::UserPointer m_user = {};
    std::optional<ResponseStatus> m_responseStatus = {}; // Of the call that failed.
};

// As the given user, or as a new anonymous one. When the provider's token has become invalid, a new one is asked for,
// unless the player must not be bothered.
Engine::Task<Result> AutoLogin(Services services, UserService::UserPointer user = {}, bool reAuthenticate = true);

// By an identity provider:
Engine::Task<Result> SimpleLogin(Services services, std::string provider);
// Puts it in the place of the anonymous account that is signed in.
Engine::Task<Result> Upgrade(Services services, std::string provider);
// Adds it to the account that is signed in.
Engine::Task<Result> Attach(Services services, std::string provider);
// Signs in; where there is no such account yet, upgrades the anonymous one or creates another.
Engine::Task<Result> SignInWith(Services services, std::string provider);

} // namespace Orvane::UserLogin
