#include "packages/notifications/PushNotifications.h"

#include "engine/plugins/Plugins.h"
#include "engine/time/Clock.h"
#include "packages/core/logging/Log.h"
#include "packages/notifications/LogID.h"

namespace Notifications
{

using Core::Log;
using Engine::Task;
using LogID::NOTIFICATIONS;

PushNotifications::PushNotifications(
    CloudMessaging& messaging, const NotificationPermissions& permissions, const LocalNotifications& notifications)
    : m_messaging(messaging),
      m_permissions(permissions),
      m_notifications(notifications)
{
}

void PushNotifications::RegisterDevice()
{
    m_subscribedTopicsCache.Init();
    if (!m_isRegistered && m_permissions.HasPermission())
        RegisterDeviceAsync().Forget();
}

Task<> PushNotifications::RegisterDeviceAsync()
{
    m_isRegistered = true;
    try
    {
        if (!co_await m_messaging.CheckAndFixDependencies())
        {
            Log::Error(NOTIFICATIONS, "The phone can't receive push messages");
            co_return;
        }
        const std::string token = co_await m_messaging.GetToken();
        m_tokenReceived = {m_messaging.TokenReceived, [this](const std::string& next) { OnTokenReceived(next); }};
        m_messageReceived = {m_messaging.MessageReceived, [this](const CloudMessaging::Message& message) {
                                 OnMessageReceived(message);
                             }};
        OnTokenReceived(token);
    }
    catch (const std::exception& error)
    {
        Log::Error(NOTIFICATIONS, "The phone can't be registered for push messages: {0}", error.what());
    }
}

void PushNotifications::OnTokenReceived(const std::string& token)
{
    if (token == m_token)
        return;
    m_token = token;
    Log::Info(NOTIFICATIONS, "Received a push token"); // Whoever knows it can write to this phone.
    m_subscribedTopicsCache.Init(token);
    DeviceRegistered.Raise(token);
}

void PushNotifications::OnMessageReceived(const CloudMessaging::Message& message)
{
    Log::Info(NOTIFICATIONS, "Received a push message");
    const auto link = message.m_data.find("deep_link");
    const std::string deepLink = link != message.m_data.end() ? link->second : "";
    if (message.m_notification)
        m_notifications.ScheduleNotification(
            {.m_identifier = GetNotificationID(message.m_id),
             .m_title = message.m_notification->m_title,
             .m_message = message.m_notification->m_body,
             .m_icon =
                 message.m_notification->m_icon.empty() ? ANotification::DefaultIcon : message.m_notification->m_icon,
             .m_deepLink = deepLink,
             .m_scheduledTime = Engine::Clock::Current().UtcNow()});
    else if (!deepLink.empty())
        Engine::Plugins::Current()
            .Class("com.tavelu.notifications.NotificationReceiver")
            .Call("InjectDeeplink", deepLink);
}

// The same for a message that comes again. Those of the application's own notifications are smaller.
int PushNotifications::GetNotificationID(const std::string& messageId)
{
    constexpr int First = 1000;
    return m_notificationIDCache.emplace(messageId, First + int(m_notificationIDCache.size())).first->second;
}

} // namespace Notifications
