#pragma once

#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Orvane
{

// Signs the player in again when the back-end knows the session no more: it ends after a month, or after many starts on
// other devices. Calls that were refused for that reason are sent once more.
class SessionRenewal
{
public:
    explicit SessionRenewal(const OrvaneManager& manager) : m_manager(&manager) {}

    Engine::Task<ErrorResponses> ConsumeAsync();

private:
    Engine::Ref<const OrvaneManager> m_manager;                         // Requests may outlive it.
    std::optional<Engine::Task<UserService::UserOpCompleted>> m_signIn; // The last one.
    double m_begin = 0;
};

} // namespace Orvane
