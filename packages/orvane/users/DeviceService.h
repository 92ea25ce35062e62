#pragma once

#include "engine/events/Event.h"
#include "packages/orvane/users/UserService.h"

#include <string>

namespace Orvane
{

// By which push messages reach this device. Whoever registers the device for them sets it, whenever it changes.
class PushToken
{
public:
    static PushToken& Current();

    void Set(std::string token);
    const std::string& Get() const { return m_token; }

    Engine::Event<> Changed;

private:
    std::string m_token;
};

// Tells the back-end on which device the player signed in, and how push messages reach it. Works by itself.
class DeviceService : public OnlineService
{
public:
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;
    void Stop() override;

private:
    Engine::Task<> RegisterDeviceInformation();
    Engine::Task<> RegisterPushTokenInformation();

    bool m_isDeviceRegistered = false;
    std::int64_t m_user = 0;
    std::string m_registeredPushToken; // Of the user, once the back-end has it.
    Engine::Subscription<const UserService::UserPointer&> m_loginChanged;
    Engine::Subscription<> m_pushTokenChanged;
};

} // namespace Orvane
