#pragma once

#include "packages/notifications/CloudMessagingSubscriptionCache.h"
#include "packages/notifications/LocalNotifications.h"

namespace Notifications
{

// Registers the phone for messages from servers, and shows those that come while the application runs. It needs the
// permission from the beginning; one that is given later counts from the next start on.
class PushNotifications
{
public:
    // All have to outlive it.
    PushNotifications(
        CloudMessaging& messaging, const NotificationPermissions& permissions, const LocalNotifications& notifications);

    // By which servers reach this phone; once for each that it gets.
    Engine::Event<const std::string&> DeviceRegistered;

    // Once somebody listens. Again, it does nothing.
    void RegisterDevice();

private:
    Engine::Task<> RegisterDeviceAsync();
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const CloudMessaging::Message& message);
    int GetNotificationID(const std::string& messageId);

    CloudMessaging& m_messaging;
    const NotificationPermissions& m_permissions;
    const LocalNotifications& m_notifications;
    CloudMessagingSubscriptionCache m_subscribedTopicsCache{m_messaging, m_permissions};
    bool m_isRegistered = false; // Or tries to be.
    std::string m_token;
    std::map<std::string, int> m_notificationIDCache;
    Engine::Subscription<const std::string&> m_tokenReceived;
    Engine::Subscription<const CloudMessaging::Message&> m_messageReceived;
};

} // namespace Notifications
