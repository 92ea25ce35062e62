#pragma once

#include "engine/time/DateTime.h"
#include "packages/orvane/services/PayloadDescription.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

struct Message;

// Tells the back-end that the player has seen a message. Ends with whether it knows.
class IMessageMarkReadService
{
public:
    virtual ~IMessageMarkReadService() = default;
    virtual Engine::Task<bool> MarkMessageRead(const Message& message) = 0;
};

enum class MessageTypes : std::int32_t
{
    Background = 0,
    Inbox = 1,
    Popup = 2,
    FullScreen = 3,
    Sale = 10,
    Store = 11,
    Catalogue = 12,
    Custom = 100
};

// One message of the player's inbox.
struct Message
{
    enum class MessageRecipientType
    {
        App, // Everybody.
        User,
        Alliance
    };

    // None for data without an id and a type, which is logged.
    static std::shared_ptr<Message> CreateFromDataTree(
        const Engine::JsonDictionary& data, MessageRecipientType recipientType, std::int64_t recipientId);

    // It counts as read here at once, whatever the back-end says.
    Engine::Task<bool> MarkMessageRead();

    std::string m_guid;
    std::int32_t m_typedMessageId = -1; // Among those of its recipient type.
    MessageTypes m_type = MessageTypes::Background;
    MessageRecipientType m_recipientType = MessageRecipientType::App;
    std::int64_t m_recipientId = 0;  // The player's or the alliance's.
    std::int64_t m_startingTime = 0; // Seconds since 1970; 0 when there is no such time.
    std::int64_t m_expiryTime = 0;
    std::int32_t m_eventId = 0; // Of the limited-time event that it belongs to, or 0.
    bool m_isRead = false;
    std::optional<Engine::JsonDictionary> m_data;
    std::optional<PayloadDescription> m_payloadDescription;
    std::vector<std::map<std::string, std::string>> m_localisation;
    IMessageMarkReadService* m_markReadService = nullptr;
};

} // namespace Orvane
