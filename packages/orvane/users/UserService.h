#pragma once

#include "engine/events/Event.h"
#include "packages/orvane/services/OnlineService.h"
#include "packages/orvane/users/AuthIdentity.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// Creates accounts, signs in to them, and knows who is signed in.
//
// A first run creates an anonymous user and keeps the token of its primary sign-in method; every run signs in with it:
//
//     const UserService::UserOpCompleted result = co_await users.Login(UserAuthService::GUID, token);
class UserService : public OnlineService
{
public:
    using UserPointer = std::shared_ptr<User>;
    using UserList = std::vector<User>;

    struct UserOpCompleted
    {
        bool m_success = false;
        UserPointer m_user = {};
        std::optional<ResponseStatus> m_responseStatus = {};
    };
    struct UserListOpCompleted
    {
        bool m_success = false;
        UserList m_users = {}; // After a failure, those up to the first bad one.
        std::optional<ResponseStatus> m_responseStatus = {};
    };

    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    // Null while nobody is signed in. Each sign-in brings a new object.
    const UserPointer& CurrentUser() const { return m_currentUser; }
    bool IsCurrentUserAuthenticated() const { return m_currentUser && m_currentUser->IsAuthenticated(); }
    // Empty until they were read anew after a sign-in.
    const UserList& CurrentUserFriends() const { return m_currentUserFriends; }

    // Without any event. SetCurrentUser reads the user's friends too.
    void ReplaceCurrentUser(UserPointer user) { m_currentUser = std::move(user); }
    void SetCurrentUser(UserPointer user);
    void Logout();

    // New accounts are only told; signing in to them comes next.
    Engine::Task<UserOpCompleted> CreateAnonymousUser();
    Engine::Task<UserOpCompleted> CreateAuthenticatedUser(std::string authType, std::string authToken);

    Engine::Task<UserOpCompleted> Login(std::string authType, std::string authToken);
    // Adds a way to sign in to the current user's account, or puts it in place of the anonymous one.
    Engine::Task<UserOpCompleted> AttachService(std::string authType, std::string authToken);
    Engine::Task<UserOpCompleted> UpgradeUser(std::string authType, std::string authToken);

    // By identities that need more than a token. These hand over to the auth service, and end as it does: with none
    // when the back-end refuses. No event tells of them, nor are the user's friends read.
    Engine::Task<std::optional<User>> CreateNetflixUser(std::string gamerProfileId, std::string netflixAccessToken);
    Engine::Task<std::optional<AuthResult>> Login(AuthIdentity::AppleGameCentreParams params);
    Engine::Task<std::optional<AuthResult>>
    LoginNetflix(std::string gamerProfileId, std::string netflixAccessToken, std::string platform);

    Engine::Task<UserOpCompleted> ChangeCurrentUserAlias(std::string alias);
    Engine::Task<UserListOpCompleted> UpdateCurrentFriends();

    Engine::Event<const UserPointer&> LoginChanged; // With null after a logout.
    Engine::Event<const UserPointer&> UserModified; // After attaching or upgrading.
    Engine::Event<const UserList&> FriendsUpdated;

private:
    Engine::Task<UserOpCompleted> Create(Engine::JsonDictionary login);
    Engine::Task<std::optional<AuthResult>> LoginBy(AuthIdentity identity, std::string platform);
    Engine::Task<UserOpCompleted> SignIn(
        std::string_view path, std::uint32_t options, Engine::JsonDictionary login,
        const Engine::Event<const UserPointer&>& changed);

    const IOnlineServiceManager* m_serviceManager = nullptr;
    UserPointer m_currentUser;
    UserList m_currentUserFriends;
};

} // namespace Orvane
