#include "game/inbox/RIROInboxManager.h"

#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/economy/RewardManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/core/text/ForeignJson.h"

#include <map>

namespace Game
{

using Core::Log;
using LogID::INBOX;

namespace
{

constexpr std::int64_t MIN_AUTO_REFRESH_TIME = 300; // Seconds.

struct CachedInboxMessageSavedData
{
    std::vector<InboxMessageSavedData> m_messages;

    void Visit(Engine::Archive& archive) { archive.Field("Messages", m_messages); }
};

bool IsForInbox(const Orvane::Message& message)
{
    using enum InboxMessageData::MessageType;
    constexpr std::array Others = {EventIgnores, Social, Leaderboard, LeaderboardReward, Debug};
    const auto type = InboxMessageData::MessageType(message.m_type);
    return message.m_data && !message.m_data->Empty() && std::ranges::find(Others, type) == Others.end();
}

// Marks a message as read at the back-end, which then no longer sends it. The profile has to be on the disk before
// that: the back-end would never offer the gift again. When either fails, the back-end sends the message again, and it
// is marked then. Messages for all players can't be marked.
Engine::Task<> TellBackEnd(std::shared_ptr<Orvane::Message> message)
{
    if (message->m_recipientType == Orvane::Message::MessageRecipientType::App || !PlayerProfile::SaveNow())
        co_return;
    if (!co_await message->MarkMessageRead())
        Log::Error(INBOX, "Error marking message {0} read", message->m_guid);
}

// What the profile knows of messages, by GUID.
std::map<std::string, InboxMessageSavedData> LoadInboxMessages()
{
    const auto cached = ReadSavedRecord<CachedInboxMessageSavedData>(
        RIROSave::CachedInboxMessages.m_key, Core::ReadForeignJson(RIROSave::CachedInboxMessages.Get()));
    std::map<std::string, InboxMessageSavedData> saved;
    if (cached)
        for (const InboxMessageSavedData& message : cached->m_messages)
            saved[message.m_guid] = message;
    return saved;
}

} // namespace

// ---- New messages ---------------------------------------------------------------------------------------------------

Engine::Task<bool> RIROInboxManager::Initialise(OnlineServiceManager& /*online*/)
{
    using Core::NetworkState;
    m_returned = {
        Core::Application::ApplicationPaused(), [this](bool isPaused)
        {
            if (!isPaused)
                RefreshMessages();
        }};
    m_networkChanged = {
        NetworkState::NetworkStateChanged(), [this](NetworkState::Status status)
        {
            if (status != NetworkState::Status::Offline)
                RefreshMessages();
        }};
    m_messages.clear();
    RefreshMessages(true);
    co_return true;
}

void RIROInboxManager::RefreshMessages(bool forceRefresh)
{
    const std::int64_t now = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    const std::int64_t passed = now - m_lastRequestTime;
    const bool isTooEarly = passed >= 0 && passed <= MIN_AUTO_REFRESH_TIME; // Clocks may be set back.
    if (!m_source.IsReady() || (!forceRefresh && isTooEarly))
        return;
    Log::Info(INBOX, "Refreshing Inbox...");
    m_lastRequestTime = now;
    Refresh().Forget();
}

Engine::Task<> RIROInboxManager::Refresh()
{
    if (co_await m_source.Refresh())
        ReceiveMessages();
    else
        Log::Error(INBOX, "Error retrieving inbox messages");
}

void RIROInboxManager::ReceiveMessages()
{
    Log::Info(INBOX, "Inbox: Messages Received");
    m_messages.clear();
    std::map<std::string, InboxMessageSavedData> saved = LoadInboxMessages();
    for (const std::shared_ptr<Orvane::Message>& message : m_source.AllMessages())
        if (IsForInbox(*message))
            Add(message, saved[message->m_guid]);
    std::ranges::stable_sort(m_messages, std::greater(), &InboxMessage::StartTime);
    SaveInboxMessages();
    m_onUnseenMessagesChanged.Raise();
    m_onInboxRefreshed.Raise();
}

// One that can't be read doesn't keep the others away.
void RIROInboxManager::Add(const std::shared_ptr<Orvane::Message>& message, const InboxMessageSavedData& saved)
{
    try
    {
        m_messages.push_back(std::make_shared<InboxMessage>(
            InboxMessage{message, InboxMessageData(*message), saved.m_isSeen, saved.m_isRead}));
        if (saved.m_isRead)
            TellBackEnd(message).Forget();
    }
    catch (const std::exception& error)
    {
        Log::Error(INBOX, "The message {0} can't be read: {1}", message->m_guid, error.what());
        Engine::CrashReporter::Current().Exception(std::current_exception());
    }
}

// What was read stays known when the back-end doesn't send it: it might again, and nobody shall get a gift twice.
void RIROInboxManager::SaveInboxMessages()
{
    std::map<std::string, InboxMessageSavedData> known = LoadInboxMessages();
    std::erase_if(known, [](const auto& entry) { return !entry.second.m_isRead; });
    for (const std::shared_ptr<InboxMessage>& message : m_messages)
        known[message->GUID()] = {message->GUID(), message->m_isSeen, message->m_isRead};
    CachedInboxMessageSavedData cache;
    for (const auto& [guid, saved] : known)
        cache.m_messages.push_back(saved);
    RIROSave::CachedInboxMessages.Set(DataSerialisation::SerialiseToJSON(cache));
}

// ---- What the player does with them ---------------------------------------------------------------------------------

std::size_t RIROInboxManager::UnseenMessagesAmount() const
{
    return std::size_t(std::ranges::count_if(m_messages, [](const auto& message) { return !message->m_isSeen; }));
}

void RIROInboxManager::SetAllMessagesToSeen()
{
    for (const std::shared_ptr<InboxMessage>& message : m_messages)
        message->m_isSeen = true;
    SaveInboxMessages();
    m_onUnseenMessagesChanged.Raise();
}

bool RIROInboxManager::MarkMessageRead(const Message& message)
{
    if (!RIROSave::HasAccount()) // Somebody else has the phone now. The messages are still the last one's.
        return false;
    const auto listed = std::ranges::find(m_messages, message->GUID(), [](const auto& other) { return other->GUID(); });
    if (listed == m_messages.end() || (*listed)->m_isRead)
        return false;
    (*listed)->m_isSeen = (*listed)->m_isRead = true;
    SaveInboxMessages();
    if (message->m_data.m_reward.IsNotEmpty())
        m_rewards.GiveRewards(message->m_data.m_reward, {.m_source = "Gift", .m_showsPopup = true});
    TellBackEnd(message->m_baseMessage).Forget();
    m_onInboxRefreshed.Raise();
    return true;
}

} // namespace Game
