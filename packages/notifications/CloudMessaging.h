#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"

#include <map>
#include <optional>
#include <string>

namespace Notifications
{

// The phone's service by which servers reach it. They know the phone by its token, which may change at any time, or
// speak to all that follow a topic.
class CloudMessaging
{
public:
    struct Message
    {
        struct Notification
        {
            std::string m_title;
            std::string m_body;
            std::string m_icon{};
        };

        std::string m_id;
        std::map<std::string, std::string> m_data{};
        std::optional<Notification> m_notification{}; // Without one, the message is for the application alone.
    };

    virtual ~CloudMessaging() = default;

    // Whether all is there that the service needs; what is missing is installed.
    virtual Engine::Task<bool> CheckAndFixDependencies() = 0;
    // These raise an error when they fail.
    virtual Engine::Task<std::string> GetToken() = 0;
    virtual Engine::Task<> SubscribeToTopic(std::string topic) = 0;
    virtual Engine::Task<> UnsubscribeFromTopic(std::string topic) = 0;

    Engine::Event<const std::string&> TokenReceived;
    Engine::Event<const Message&> MessageReceived;
};

} // namespace Notifications
