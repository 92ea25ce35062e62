#pragma once

#include "engine/async/Task.h"

#include <functional>
#include <string>

namespace Notifications
{

enum class PermissionState
{
    Invalid = -1,
    Denied,
    DeniedAndDontAskAgain,
    Granted
};

// What a phone has to say of the rights that people give to applications.
class PhonePermissions
{
public:
    virtual ~PhonePermissions() = default;

    virtual int ApiLevel() const = 0;
    virtual bool HasUserAuthorizedPermission(std::string_view permission) const = 0;
    // Asks the person, unless they don't want to be asked again.
    virtual void RequestUserPermission(std::string permission, std::function<void(PermissionState)> answer) = 0;
};

// Whether the application may show notifications. Newer phones want people to be asked for it.
class NotificationPermissions
{
public:
    // The phone has to outlive it.
    explicit NotificationPermissions(PhonePermissions& phone) : m_phone(phone) {}

    bool HasPermission() const;
    // Also when the person has said no.
    bool HasAsked() const;
    // Whether the person says yes, now or before.
    Engine::Task<bool> RequestNotificationPermissions();

private:
    PhonePermissions& m_phone;
};

} // namespace Notifications
