#include "packages/notifications/CloudMessagingSubscriptionCache.h"

#include "engine/async/FrameLoop.h"
#include "engine/preferences/Preferences.h"
#include "packages/core/logging/Log.h"
#include "packages/notifications/LogID.h"

#include <sstream>

namespace Notifications
{

using Core::Log;
using Engine::Task;
using LogID::NOTIFICATIONS;
using Topics = std::set<std::string>;

namespace
{

constexpr const char* TokenKey = "Tavelu.Notifications.TopicsToken";
constexpr const char* SubscribedKey = "Tavelu.Notifications.SubscribedTopics";
constexpr const char* PendingKey = "Tavelu.Notifications.PendingTopicChanges";

Topics ReadTopics(const char* key)
{
    std::istringstream text(Engine::Preferences::Current().GetString(key));
    Topics topics;
    for (std::string topic; std::getline(text, topic, ',');)
        topics.insert(topic);
    return topics;
}

std::string Join(const Topics& topics)
{
    std::string text;
    for (const std::string& topic : topics)
        text += (text.empty() ? "" : ",") + topic;
    return text;
}

} // namespace

CloudMessagingSubscriptionCache::CloudMessagingSubscriptionCache(
    CloudMessaging& messaging, const NotificationPermissions& permissions)
    : m_messaging(messaging),
      m_permissions(permissions),
      m_topicsToken(Engine::Preferences::Current().GetString(TokenKey)),
      m_subscribedTopicsCache(ReadTopics(SubscribedKey)),
      m_pendingTopicChanges(ReadTopics(PendingKey))
{
}

void CloudMessagingSubscriptionCache::Init(const std::string& token)
{
    if (!token.empty() && token != m_topicsToken)
    {
        Log::Info(NOTIFICATIONS, "(Subscription cache) Resubscribing all topics");
        m_topicsToken = token;
        m_pendingTopicChanges = GetSubscribedTopics();
        m_subscribedTopicsCache.clear();
        Store();
    }
    if (!m_isProcessing && !m_topicsToken.empty() && m_permissions.HasPermission())
        ProcessChanges().Forget();
}

Topics CloudMessagingSubscriptionCache::GetSubscribedTopics() const
{
    Topics topics;
    std::ranges::set_symmetric_difference(
        m_subscribedTopicsCache, m_pendingTopicChanges, std::inserter(topics, topics.end()));
    return topics;
}

Task<> CloudMessagingSubscriptionCache::ProcessChanges()
{
    m_isProcessing = true;
    while (!m_pendingTopicChanges.empty())
    {
        const std::string topic = *m_pendingTopicChanges.begin();
        const std::string token = m_topicsToken;
        const bool subscribes = !m_subscribedTopicsCache.contains(topic);
        const bool isDone = co_await TryToChange(topic, subscribes);
        if (token != m_topicsToken)
            continue; // It was for the old one.
        if (!isDone)
            break; // The next start tries again.
        if (subscribes)
            m_subscribedTopicsCache.insert(topic);
        else
            m_subscribedTopicsCache.erase(topic);
        m_pendingTopicChanges.erase(topic);
        Store();
    }
    m_isProcessing = false;
}

Task<bool> CloudMessagingSubscriptionCache::TryToChange(std::string topic, bool subscribes)
{
    constexpr int MaxTries = 5;
    constexpr double SecondsToAnswer = 30;
    for (int attempt = 0; attempt < MaxTries; ++attempt)
    {
        if (attempt > 0)
            co_await Engine::Delay(float(1 << (attempt - 1)));
        try
        {
            const Task<> changing =
                subscribes ? m_messaging.SubscribeToTopic(topic) : m_messaging.UnsubscribeFromTopic(topic);
            if (!co_await Engine::Until([&changing] { return changing.IsComplete(); }, SecondsToAnswer))
                continue;
            changing.Result();
            co_return true;
        }
        catch (const std::exception& error)
        {
            Log::Warning(NOTIFICATIONS, "The topic '{0}' can't be changed: {1}", topic, error.what());
        }
    }
    co_return false;
}

// At once: half of it would be the opposite of what is wanted.
void CloudMessagingSubscriptionCache::Store() const
{
    Engine::Preferences::Current().SetStrings(
        {{TokenKey, m_topicsToken},
         {SubscribedKey, Join(m_subscribedTopicsCache)},
         {PendingKey, Join(m_pendingTopicChanges)}});
}

} // namespace Notifications
