#pragma once

#include "packages/orvane/services/Message.h"
#include "packages/orvane/users/AUserBasedService.h"

#include <memory>
#include <string>
#include <vector>

namespace Orvane
{

// What a player writes to another.
struct UserMessage
{
    std::int64_t m_destinationUserId = 0;
    Engine::JsonValue m_content;
    MessageTypes m_type = MessageTypes::Inbox;
    std::int32_t m_expiry = 0; // Minutes; days in the first version of the inbox.

    // A notification beside it, when title and message are there.
    std::string m_pushTitle = {};
    std::string m_pushMessage = {};
    std::string m_pushDeeplink = {};
};

// The messages of one inbox: for everybody, for the player and for the alliance.
class Inbox
{
public:
    using Messages = std::vector<std::shared_ptr<Message>>;

    const Messages& AllMessages() const { return m_all; } // In that order.
    Messages MessagesFor(Message::MessageRecipientType recipientType) const;

protected:
    void Fill(const Engine::JsonDictionary& reply, const User* user, IMessageMarkReadService* markReadService);

    Messages m_all;
};

namespace Deprecated::V1_1
{

class MessagingService : public AUserBasedService, public Inbox, public IMessageMarkReadService
{
public:
    MessagingService() : AUserBasedService("inbox", "v1.1") {}

    // The lists stay as they are when it fails.
    Engine::Task<bool> RefreshMessages();
    // What is for everybody can't be marked.
    Engine::Task<bool> MarkMessageRead(const Message& message) override;
    Engine::Task<bool> SendUserMessage(UserMessage message);
};

} // namespace Deprecated::V1_1

namespace Deprecated::V1
{

class MessagingService : public OnlineService, public IMessageMarkReadService
{
public:
    const Inbox::Messages& Messages() const { return m_messages; }

    Engine::Task<bool> RefreshMessages();
    Engine::Task<bool> MarkMessageRead(const Message& message) override;
    Engine::Task<bool> SendUserMessage(UserMessage message);

private:
    Inbox::Messages m_messages;
};

} // namespace Deprecated::V1

// The player's inbox. Marking and sending go through the version before, and fail where that isn't used.
class MessagingService : public AUserBasedService, public Inbox
{
public:
    MessagingService() : AUserBasedService("inbox", "v1.2") {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    // The lists stay as they are when it fails. The platform is optional.
    Engine::Task<bool> RefreshMessages(std::string platform = {});
    Engine::Task<bool> MarkMessageRead(const Message& message);
    Engine::Task<bool> SendUserMessage(UserMessage message);

private:
    Deprecated::V1_1::MessagingService* m_previousVersion = nullptr;
};

} // namespace Orvane
