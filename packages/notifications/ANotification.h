#pragma once

#include "engine/time/DateTime.h"

#include <string>

namespace Notifications
{

// What the phone may remind people of while the application is away. All is asked each time when they leave.
class ANotification
{
public:
    static constexpr const char* DefaultChannel = "default";
    static constexpr const char* DefaultIcon = "notification_icon";

    virtual ~ANotification() = default;

    virtual bool ShouldShow() const = 0;
    virtual Engine::DateTime NotificationTimeUTC() const = 0;
    virtual int NotificationId() const = 0;
    // Of a group, the phone shows the last one only. Below 0, each notification is a group of its own.
    virtual int NotificationGroup() const { return -1; }
    virtual std::string NotificationChannel() const { return DefaultChannel; }
    virtual std::string Icon() const { return DefaultIcon; }
    virtual std::string Title() const = 0;
    virtual std::string Body() const = 0;
    // Opens the application when somebody taps the notification.
    virtual std::string DeepLink() const { return {}; }
};

} // namespace Notifications
