#pragma once

#include "packages/notifications/CloudMessaging.h"
#include "packages/notifications/NotificationPermissions.h"

#include <set>

namespace Notifications
{

// The topics that this phone follows. They belong to its push token: with a new one, all are subscribed again. What
// couldn't be done yet is kept, and done later, after a restart too.
//
// In the preferences a topic that is pending is to be toggled: left if it is subscribed, and followed if not.
class CloudMessagingSubscriptionCache
{
public:
    // Both have to outlive it.
    CloudMessagingSubscriptionCache(CloudMessaging& messaging, const NotificationPermissions& permissions);

    // From now on with this token; without one, with that of the last time.
    void Init(const std::string& token = {});
    // Those that the phone follows once all is done.
    std::set<std::string> GetSubscribedTopics() const;

private:
    Engine::Task<> ProcessChanges();
    Engine::Task<bool> TryToChange(std::string topic, bool subscribes);
    void Store() const;

    CloudMessaging& m_messaging;
    const NotificationPermissions& m_permissions;
    std::string m_topicsToken;
    std::set<std::string> m_subscribedTopicsCache;
    std::set<std::string> m_pendingTopicChanges;
    bool m_isProcessing = false;
};

} // namespace Notifications
