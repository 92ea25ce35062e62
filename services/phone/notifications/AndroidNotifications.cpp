/*
 * Offers the plugin classes by which an application schedules notifications, and hands what it
 * schedules to the phone's notice board. The channels have to be initialised first, as scheduling
 * on an unknown channel throws. Links injected through the receiver go straight to the deep links.
 */
#include "engine/context/Context.h"
#include "engine/device/DeepLinks.h"
#include "engine/json/JSON.h"
#include "engine/plugins/Plugins.h"
#include "services/phone/Phone.h"

#include <set>

namespace Phones
{

using Engine::JsonDictionary;
using Engine::PluginObject;
using Engine::PluginPointer;

namespace
{

const Engine::ApplicationState<std::set<std::string>> s_channels;

// The phone's notifications as applications reach them.
class AndroidNotifications : public PluginObject
{
public:
    AndroidNotifications()
    {
        Method("Initialise", [] { return true; });
        // Takes back only what isn't due yet; notices already due stay on the board until they are
        // taken.
        Method("CancelAllNotifications", [this] { m_phone.m_notices.Cancel(); });
        Method("ScheduleNotification", &AndroidNotifications::Schedule);
    }

private:
    void Schedule(std::int64_t /*identifier*/, std::int64_t id, std::int64_t time, std::string text)
    {
        const Engine::JsonValue parsed = Engine::JSON::Parse(text);
        const auto* record = parsed.As<JsonDictionary>();
        // Text that isn't a JSON object ends in the same exception as an unknown channel. The null
        // check has to come first, because the channel is read through record.
        if (!record || !s_channels->contains(record->Get<std::string>("channel_id")))
            throw Engine::PluginException("There is no such channel for notifications");
        // A notice with the same id replaces the earlier one.
        m_phone.m_notices.Schedule(
            {.m_id = int(id),
             .m_title = record->Get<std::string>("title"),
             .m_text = record->Get<std::string>("message"),
             .m_link = record->Get<std::string>("deep_link"),
             .m_time = time});
    }

    // Looked up once, when the object is made, so it stays with that phone.
    Phone& m_phone = Phone::Current();
};

const Engine::RegisteredPlugin s_notifications(
    "com.tavelu.notifications.LocalNotifications", [](PluginObject& notifications)
    { notifications.Method("new", [] { return PluginPointer(std::make_shared<AndroidNotifications>()); }); });

const Engine::RegisteredPlugin s_channelNames(
    "com.tavelu.notifications.LocalisationReceiver", [](PluginObject& receiver)
    { receiver.Method("InitialiseNotificationChannels", [](PluginPointer) { s_channels->insert("default"); }); });

const Engine::RegisteredPlugin s_links(
    "com.tavelu.notifications.NotificationReceiver", [](PluginObject& receiver)
    { receiver.Method("InjectDeeplink", [](std::string link) { Engine::DeepLinks::Current().Open(link); }); });

} // namespace

} // namespace Phones
