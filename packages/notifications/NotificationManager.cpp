#include "packages/notifications/NotificationManager.h"

#include "engine/time/Clock.h"
#include "packages/core/application/Application.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/notifications/LogID.h"

namespace Notifications
{

using Core::Log;
using Engine::DateTime;
using LogID::NOTIFICATIONS;

namespace
{

constexpr std::int64_t MinNotificationDelay = 12 * DateTime::TicksPerSecond; // Who is back by then needs none.
constexpr std::string_view HAS_REGISTERED_KEY = "Notifications.HasRegistered";

} // namespace

NotificationManager::NotificationManager(PhonePermissions& permissions, CloudMessaging& messaging)
    : m_permissions(permissions),
      m_pushNotifications(messaging, m_permissions, m_localNotifications),
      m_applicationPaused(
          Core::Application::ApplicationPaused(),
          [this](bool paused)
          {
              if (paused)
                  ScheduleLocalNotifications();
              else
                  m_localNotifications.CancelAllNotifications();
          }),
      m_applicationQuit(Core::Application::ApplicationQuit(), [this] { ScheduleLocalNotifications(); })
{
    m_pushNotifications.DeviceRegistered.Add(
        [this](const std::string& token)
        {
            Core::DefaultSave::Instance().SetBool(HAS_REGISTERED_KEY, true);
            Core::DefaultSave::Instance().Save();
            DeviceRegistered.Raise(token);
        });
}

void NotificationManager::Initialise(std::vector<std::unique_ptr<ANotification>> notifications)
{
    m_localNotifications.CancelAllNotifications();
    m_allNotifications = std::move(notifications);
    m_pushNotifications.RegisterDevice();
}

// One that can't be made, or that the phone refuses, keeps none of the others back.
void NotificationManager::ScheduleLocalNotifications()
{
    std::vector<LocalNotification> pending;
    for (const auto& notification : m_allNotifications)
        try
        {
            if (auto prepared = Prepare(*notification))
                pending.push_back(*std::move(prepared));
        }
        catch (const std::exception& error)
        {
            Log::Error(NOTIFICATIONS, "A notification can't be made: {0}", error.what());
        }

    std::ranges::stable_sort(pending, {}, &LocalNotification::m_scheduledTime);
    m_localNotifications.CancelAllNotifications();
    Log::Verbose(NOTIFICATIONS, "Sending queuedNotifications x{0}", pending.size());
    int badgeNumber = 0;
    for (LocalNotification& notification : pending)
        try
        {
            notification.m_badgeNumber = ++badgeNumber;
            m_localNotifications.ScheduleNotification(notification);
        }
        catch (const std::exception& error)
        {
            Log::Error(
                NOTIFICATIONS, "Notification {0} can't be scheduled: {1}", notification.m_identifier, error.what());
        }
}

std::optional<LocalNotification> NotificationManager::Prepare(const ANotification& notification)
{
    if (!notification.ShouldShow())
        return std::nullopt;
    const DateTime time = notification.NotificationTimeUTC();
    if (time.Ticks() - Engine::Clock::Current().UtcNow().Ticks() <= MinNotificationDelay)
        return std::nullopt;
    Log::Verbose(NOTIFICATIONS, "Scheduling notification {0} at {1}", notification.NotificationId(), time);
    return LocalNotification{
        .m_identifier = notification.NotificationId(),
        .m_group = notification.NotificationGroup(),
        .m_title = notification.Title(),
        .m_message = notification.Body(),
        .m_icon = notification.Icon(),
        .m_channel = notification.NotificationChannel(),
        .m_deepLink = notification.DeepLink(),
        .m_scheduledTime = time};
}

} // namespace Notifications
