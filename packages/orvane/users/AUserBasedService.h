#pragma once

#include "packages/orvane/users/UserService.h"

namespace Orvane
{

// A service that has to know who is signed in.
class AUserBasedService : public OnlineService
{
public:
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override
    {
        OnlineService::Start(requestManager, serviceManager);
        m_userService = serviceManager.GetService<UserService>();
    }

protected:
    using OnlineService::OnlineService;

    // Null while nobody is.
    const User* CurrentUser() const { return m_userService ? m_userService->CurrentUser().get() : nullptr; }
    bool IsSignedIn() const { return CurrentUser() && CurrentUser()->IsAuthenticated(); }

private:
    const UserService* m_userService = nullptr;
};

} // namespace Orvane
