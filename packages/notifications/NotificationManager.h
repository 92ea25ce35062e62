#pragma once

#include "packages/notifications/PushNotifications.h"

#include <memory>

namespace Notifications
{

// Has the phone remind people of the application, for as long as they are away:
//
//     NotificationManager manager(phonePermissions, cloudMessaging);
//     manager.Initialise(std::move(notifications));
//
// When they leave, each notification is asked when it is due; when they come back, nothing stays scheduled. The phone
// shows them only with the permission.
class NotificationManager
{
public:
    // Both have to outlive it.
    NotificationManager(PhonePermissions& permissions, CloudMessaging& messaging);
    NotificationManager(const NotificationManager&) = delete;
    NotificationManager& operator=(const NotificationManager&) = delete;

    // In place of those that were there.
    void Initialise(std::vector<std::unique_ptr<ANotification>> notifications);

    NotificationPermissions m_permissions;
    // Tells the push token once the phone is registered for messages, and each later one.
    Engine::Event<const std::string&> DeviceRegistered;

private:
    void ScheduleLocalNotifications();
    static std::optional<LocalNotification> Prepare(const ANotification& notification);

    LocalNotifications m_localNotifications;
    PushNotifications m_pushNotifications;
    std::vector<std::unique_ptr<ANotification>> m_allNotifications;
    Engine::Subscription<bool> m_applicationPaused;
    Engine::Subscription<> m_applicationQuit;
};

} // namespace Notifications
