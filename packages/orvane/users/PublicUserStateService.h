#pragma once

#include "packages/orvane/users/AUserBasedService.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Orvane
{

// A short text that a user lets everybody read.
struct PublicUserState
{
    std::int64_t m_userId = 0;
    std::string m_state;
    double m_lastReadTime = 0; // In seconds since the application started.

    double TimeSinceLastRead() const;
};

// Reads what others published, and publishes the player's own. What was last read of each user stays at hand.
class APublicUserStateService : public AUserBasedService
{
public:
    struct FetchResult : GenericResult
    {
        std::vector<PublicUserState> m_states; // Of the users who have one.
    };

    // Null when nothing was read of that user.
    const PublicUserState* GetState(std::int64_t userId) const;
    const PublicUserState* GetCurrentUserState() const;

    Engine::Task<FetchResult> FetchStates(std::vector<std::int64_t> userIds);
    Engine::Task<FetchResult> FetchCurrentUserState();
    // Ends with whether the text is published.
    Engine::Task<bool> SetCurrentUserState(std::string state);

protected:
    APublicUserStateService(std::string_view urlName, std::string_view version, std::string_view subPath);

private:
    const PublicUserState& UpdateState(std::int64_t userId, std::string state);

    std::string m_subPath;
    std::map<std::int64_t, PublicUserState> m_states;
};

class PublicUserStateService : public APublicUserStateService
{
public:
    PublicUserStateService() : APublicUserStateService({}, {}, "/public/user/state/") {}
};

// The same once more, for a second text.
class PublicUserStorageService : public APublicUserStateService
{
public:
    PublicUserStorageService() : APublicUserStateService("public_user_storage", "v1", "public/storage/") {}
};

} // namespace Orvane
