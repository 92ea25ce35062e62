/*
 * Fetches the player's inbox, in the current version and two earlier ones, and sends messages to
 * other players. The current version and 1.1 share Inbox::Fill, which rebuilds the list from a
 * reply; version 1 keeps a list of its own. Each message gets a pointer to the service that can
 * mark it as read. The current service fetches by itself but leaves marking and sending to the 1.1
 * service found in Start.
 */
#include "packages/orvane/services/MessagingService.h"

#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;
using RecipientType = Message::MessageRecipientType;

namespace
{

JsonDictionary ToArguments(UserMessage message, std::string expiryKey)
{
    JsonDictionary arguments{
        {"content", std::move(message.m_content)},
        {"type", std::int32_t(message.m_type)},
        {"user_id", message.m_destinationUserId}};
    // The number is sent unconverted and the key gives its unit: 3 means three minutes under
    // "expiry_mins" and three days under "expiry_days".
    arguments[std::move(expiryKey)] = message.m_expiry;
    // A push needs both title and message; with one of them missing, the deeplink is dropped too.
    if (!message.m_pushTitle.empty() && !message.m_pushMessage.empty())
    {
        JsonDictionary push{{"title", std::move(message.m_pushTitle)}, {"message", std::move(message.m_pushMessage)}};
        if (!message.m_pushDeeplink.empty())
            push["deeplink"] = std::move(message.m_pushDeeplink);
        arguments["push_notification"] = std::move(push);
    }
    return arguments;
}

} // namespace

// ---- The messages --------------------------------------------------------------------------------------------------

Inbox::Messages Inbox::MessagesFor(RecipientType recipientType) const
{
    Messages messages;
    // Copies the pointers, not the messages, so one marked as read here is also read in m_all.
    std::ranges::copy_if(
        m_all, std::back_inserter(messages),
        [recipientType](const auto& message) { return message->m_recipientType == recipientType; });
    return messages;
}

void Inbox::Fill(const JsonDictionary& reply, const User* user, IMessageMarkReadService* markReadService)
{
    // The messages are built anew, so m_isRead starts at false again. Those that a caller still
    // holds live on but are no longer in the list.
    m_all.clear();
    // The order of this table is the order of AllMessages.
    const std::pair<const char*, RecipientType> lists[] = {
        {"app", RecipientType::App}, {"user", RecipientType::User}, {"alliance", RecipientType::Alliance}};
    for (const auto& [key, type] : lists)
    {
        // Just the player's list needs an id from here: for an alliance CreateFromDataTree reads
        // it from the entry, and for everybody it is 0.
        const std::int64_t recipientId = type == RecipientType::User && user ? user->m_orvaneId : 0;
        // An entry that can't be read is skipped, and the others still get in.
        for (const JsonDictionary* data : Helpers::ObjectsIn(reply.Find<Engine::JsonList>(key)))
            if (const auto message = Message::CreateFromDataTree(*data, type, recipientId))
            {
                message->m_markReadService = markReadService;
                m_all.push_back(message);
            }
    }
}

// ---- The current version -------------------------------------------------------------------------------------------

void MessagingService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    AUserBasedService::Start(requestManager, serviceManager);
    m_previousVersion = serviceManager.GetService<Deprecated::V1_1::MessagingService>();
}

Task<bool> MessagingService::RefreshMessages(std::string platform)
{
    JsonDictionary arguments;
    if (!platform.empty())
        arguments["platform"] = std::move(platform);
    const Response response = co_await Post("get", Request::RequireAuth, std::move(arguments));
    // Must come before Fill, or the reply meant for the earlier player would replace the list. It
    // ends with false even if the request succeeded.
    if (!IsSignedIn()) // Signed out meanwhile.
        co_return false;
    // The messages are given the 1.1 service for marking. Where that is null,
    // Message::MarkMessageRead ends with false.
    if (const JsonDictionary* reply = response.Data())
        Fill(*reply, CurrentUser(), m_previousVersion);
    co_return response.IsSuccessful();
}

Task<bool> MessagingService::MarkMessageRead(const Message& message)
{
    // Called directly, this leaves m_isRead alone; Message::MarkMessageRead is what sets it.
    return m_previousVersion ? m_previousVersion->MarkMessageRead(message) : Engine::CompletedTask(false);
}

Task<bool> MessagingService::SendUserMessage(UserMessage message)
{
    return m_previousVersion ? m_previousVersion->SendUserMessage(std::move(message)) : Engine::CompletedTask(false);
}

// ---- Version 1.1 ---------------------------------------------------------------------------------------------------

Task<bool> Deprecated::V1_1::MessagingService::RefreshMessages()
{
    const Response response = co_await Post("get", Request::RequireAuth);
    if (const JsonDictionary* reply = response.Data())
        Fill(*reply, CurrentUser(), this);
    co_return response.IsSuccessful();
}

Task<bool> Deprecated::V1_1::MessagingService::MarkMessageRead(const Message& message)
{
    if (message.m_recipientType == RecipientType::App)
        return Engine::CompletedTask(false);
    // The typed id only counts within its recipient type, so the path has to name the right one.
    return PostForSuccess(
        message.m_recipientType == RecipientType::User ? "set_read/user" : "set_read/alliance", Request::RequireAuth,
        {{"id", message.m_typedMessageId}});
}

Task<bool> Deprecated::V1_1::MessagingService::SendUserMessage(UserMessage message)
{
    return PostForSuccess("send_message/user", Request::RequireAuth, ToArguments(std::move(message), "expiry_mins"));
}

// ---- Version 1 -----------------------------------------------------------------------------------------------------

Task<bool> Deprecated::V1::MessagingService::RefreshMessages()
{
    const Response response = co_await Post("/inbox/get", Request::RequireAuth);
    // Returns before the list is cleared, so without data the old messages stay.
    if (!response.Data())
        co_return response.IsSuccessful();
    m_messages.clear();
    for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<Engine::JsonList>("messages")))
    {
        // This version has one mixed list, and the id tells whom a message is for: 12 is the
        // player's, while 0, -1 or a missing id is for everybody.
        const auto id = data->Get<std::int32_t>("msg_id", -1);
        const auto message = Message::CreateFromDataTree(*data, id > 0 ? RecipientType::User : RecipientType::App, 0);
        if (!message)
            continue;
        // Replaces what CreateFromDataTree took from "id", since marking needs the "msg_id" of
        // this version.
        message->m_typedMessageId = id;
        // Here the reply itself says what was read, so that survives a refresh.
        message->m_isRead = data->Get<bool>("read");
        message->m_markReadService = this;
        m_messages.push_back(message);
    }
    co_return true;
}

Task<bool> Deprecated::V1::MessagingService::MarkMessageRead(const Message& message)
{
    // Messages for everybody are refused without a request.
    if (message.m_recipientType != RecipientType::User)
        return Engine::CompletedTask(false);
    return PostForSuccess("/inbox/set_message_read", Request::RequireAuth, {{"id", message.m_typedMessageId}});
}

Task<bool> Deprecated::V1::MessagingService::SendUserMessage(UserMessage message)
{
    return PostForSuccess(
        "/inbox/user_send_user_message", Request::RequireAuth, ToArguments(std::move(message), "expiry_days"));
}

} // namespace Orvane
