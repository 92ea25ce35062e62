#include "packages/notifications/LocalNotifications.h"

#include "engine/json/JSON.h"
#include "engine/plugins/Plugins.h"
#include "packages/core/logging/Log.h"
#include "packages/notifications/LogID.h"

namespace Notifications
{

using Engine::DateTime;
using Engine::PluginPointer;

LocalNotifications::LocalNotifications()
{
    Engine::Plugins& plugins = Engine::Plugins::Current();
    const PluginPointer& activity = plugins.CurrentActivity();
    plugins.Class("com.tavelu.notifications.LocalisationReceiver")
        .Call("InitialiseNotificationChannels", activity->Call<PluginPointer>("getApplicationContext"));
    m_javaObject = plugins.Create("com.tavelu.notifications.LocalNotifications");
    m_javaObject->Call<bool>("Initialise");
    m_mainActivityClassName = activity->Call<PluginPointer>("getClass")->Call<std::string>("getName");
}

void LocalNotifications::CancelAllNotifications() const
{
    Core::Log::Verbose(LogID::NOTIFICATIONS, "Canceling all notifications");
    try
    {
        m_javaObject->Call("CancelAllNotifications");
    }
    catch (const std::exception& error) // People rather get one too many than no game.
    {
        Core::Log::Error(LogID::NOTIFICATIONS, "The notifications can't be cancelled: {0}", error.what());
    }
}

void LocalNotifications::ScheduleNotification(const LocalNotification& notification) const
{
    const int shownAs = notification.m_group >= 0 ? notification.m_group : notification.m_identifier;
    Engine::JsonDictionary record{{"activity", m_mainActivityClassName},        {"title", notification.m_title},
                                  {"message", notification.m_message},          {"small_icon", notification.m_icon},
                                  {"badge_number", notification.m_badgeNumber}, {"notification_id", shownAs},
                                  {"channel_id", notification.m_channel}};
    if (!notification.m_deepLink.empty())
        record["deep_link"] = notification.m_deepLink;
    const std::int64_t time =
        (notification.m_scheduledTime.Ticks() - DateTime::UnixEpochTicks) / DateTime::TicksPerMillisecond;
    m_javaObject->Call(
        "ScheduleNotification", std::int64_t(notification.m_identifier), std::int64_t(shownAs), time,
        Engine::JSON::Serialise(record));
}

} // namespace Notifications
