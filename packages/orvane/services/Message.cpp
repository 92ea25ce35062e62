/*
 * Builds a Message from one entry of an inbox reply and passes on that it was read. Whatever is
 * wrong with an entry is thrown inside the reading lambda, and TryRead turns that into a null
 * pointer. The new message has no m_markReadService; whoever creates it must set one before
 * marking can reach the back-end.
 */
#include "packages/orvane/services/Message.h"

#include "packages/orvane/core/Records.h"

#include <stdexcept>

namespace Orvane
{

using Engine::JsonDictionary;

namespace
{

std::map<std::string, std::string> ReadTexts(const Engine::JsonValue& entry)
{
    const auto* texts = entry.As<JsonDictionary>();
    // Throwing here gives up the whole message, not just this one localisation.
    if (!texts)
        throw std::invalid_argument("The localisation holds something else than texts.");
    std::map<std::string, std::string> read;
    for (const auto& [key, value] : *texts)
        read[key] = texts->Get<std::string>(key);
    return read;
}

} // namespace

std::shared_ptr<Message> Message::CreateFromDataTree(
    const JsonDictionary& messageData, MessageRecipientType recipientType, std::int64_t recipientId)
{
    const auto read = [recipientType, recipientId](const JsonDictionary& data)
    {
        const auto* guid = data.Find<std::string>("guid");
        const auto type = data.Find<std::int32_t>("type");
        // Tests for presence, so type 0, Background, is accepted.
        if (!guid || !type)
            throw std::invalid_argument("GUID or type not given.");

        const auto message = std::make_shared<Message>();
        message->m_guid = *guid;
        // The cast doesn't check the number: a type of 50 stays 50 without matching an enumerator,
        // so code that switches on it needs a default.
        message->m_type = MessageTypes(*type);
        message->m_typedMessageId = data.Get<std::int32_t>("id", -1);
        message->m_recipientType = recipientType;
        // An alliance's id comes from the entry itself, and the recipientId argument is ignored
        // for it.
        message->m_recipientId =
            recipientType == MessageRecipientType::Alliance ? data.Get<std::int64_t>("alliance_id") : recipientId;
        if (const Engine::JsonValue* starts = data.Find("starts"))
            message->m_startingTime = ConvertTo<std::int64_t>(*starts);
        message->m_expiryTime = data.Get<std::int64_t>("expires");
        message->m_eventId = data.Get<std::int32_t>("event_id");
        if (const auto* content = data.Find<JsonDictionary>("data"))
            message->m_data = *content;
        message->m_payloadDescription = PayloadDescription::CreateFromDataTree(data.Find<JsonDictionary>("payload"));
        for (const Engine::JsonValue& entry : data.Get<Engine::JsonList>("localisation"))
            message->m_localisation.push_back(ReadTexts(entry));
        return message;
    };
    return TryRead(messageData, "Can't parse message.", read).value_or(nullptr);
}

Engine::Task<bool> Message::MarkMessageRead()
{
    // Set before the request and not taken back when that ends with false.
    m_isRead = true;
    return m_markReadService ? m_markReadService->MarkMessageRead(*this) : Engine::CompletedTask(false);
}

} // namespace Orvane
