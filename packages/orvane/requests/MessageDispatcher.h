#pragma once

#include "engine/json/JsonValue.h"
#include "packages/core/singletons/SimpleSingleton.h"

#include <functional>
#include <map>
#include <string>

namespace Orvane
{

// Lets any code hear what the back-end sends along with its answers: the value of one named member, whichever call it
// answers. The first to listen for a name stays the only one.
class MessageDispatcher : public Core::SimpleSingleton<MessageDispatcher>
{
public:
    using MessageHandler = std::function<void(const Engine::JsonDictionary&)>;
    using MessageListHandler = std::function<void(const Engine::JsonList&)>;
    using MessageObjectHandler = std::function<void(const Engine::JsonValue&)>;

    // Values of another kind are passed over.
    void AddMessageHandler(std::string message, MessageHandler handler) { Add(std::move(message), std::move(handler)); }
    void AddMessageHandler(std::string message, MessageListHandler handler)
    {
        Add(std::move(message), std::move(handler));
    }
    // Anything but null.
    void AddMessageObjectHandler(std::string message, MessageObjectHandler handler);

    void OnMessageReceived(const Engine::JsonDictionary& responseData) const;

private:
    template<class T>
    void Add(std::string message, std::function<void(const T&)> handler)
    {
        AddMessageObjectHandler(
            std::move(message),
            [handler = std::move(handler)](const Engine::JsonValue& value)
            {
                if (const T* content = value.As<T>())
                    handler(*content);
            });
    }

    std::map<std::string, MessageObjectHandler, std::less<>> m_handlers;
};

} // namespace Orvane
