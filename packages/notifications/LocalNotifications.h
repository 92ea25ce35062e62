#pragma once

#include "engine/plugins/PluginObject.h"
#include "engine/time/DateTime.h"
#include "packages/notifications/ANotification.h"

namespace Notifications
{

struct LocalNotification
{
    int m_identifier = 0;
    int m_group = -1;
    std::string m_title;
    std::string m_message;
    std::string m_icon = ANotification::DefaultIcon;
    std::string m_channel = ANotification::DefaultChannel;
    std::string m_deepLink{};
    int m_badgeNumber = 0;
    Engine::DateTime m_scheduledTime; // In UTC.
};

// The notifications that this phone shows by itself, whether the application runs or not.
class LocalNotifications
{
public:
    LocalNotifications();

    // Those that haven't been shown yet.
    void CancelAllNotifications() const;
    // At once, when its time has come.
    void ScheduleNotification(const LocalNotification& notification) const;

private:
    Engine::PluginPointer m_javaObject;
    std::string m_mainActivityClassName;
};

} // namespace Notifications
