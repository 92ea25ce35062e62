#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "game/inbox/InboxMessage.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

class OnlineServiceManager;
class RewardManager;

// Where messages come from.
class IMessageSource
{
public:
    virtual ~IMessageSource() = default;
    virtual bool IsReady() const = 0;
    // Ends with whether it succeeded; the messages stay as they are otherwise.
    virtual Engine::Task<bool> Refresh() = 0;
    virtual std::vector<std::shared_ptr<Orvane::Message>> AllMessages() const = 0;
};

// The player's messages from the back-end, with their gifts.
class RIROInboxManager : public Core::ISingletonInitialiser<OnlineServiceManager>
{
public:
    // Both have to outlive it.
    RIROInboxManager(IMessageSource& source, RewardManager& rewards) : m_source(source), m_rewards(rewards) {}
    // Doesn't wait for the messages. None is there until the back-end sends it.
    Engine::Task<bool> Initialise(OnlineServiceManager& online) override;

    // Asks for new messages, now and then at the most unless it is forced. For each time when there might be some; that
    // the player comes back to the game, or the network does, is noticed here.
    void RefreshMessages(bool forceRefresh = false);

    // The newest first.
    using Message = std::shared_ptr<const InboxMessage>;
    std::vector<Message> Messages() const { return {m_messages.begin(), m_messages.end()}; }
    std::size_t UnseenMessagesAmount() const;
    void SetAllMessagesToSeen();

    // Dismisses a message, and gives its gift with it: both are on the disk before the back-end hears of it, which is
    // told until it knows. False, and without effect, for a message that was read before.
    bool MarkMessageRead(const Message& message);

    Engine::Event<>& OnInboxRefreshed() { return m_onInboxRefreshed; }
    Engine::Event<>& OnUnseenMessagesChanged() { return m_onUnseenMessagesChanged; }

private:
    Engine::Task<> Refresh();
    void ReceiveMessages();
    void Add(const std::shared_ptr<Orvane::Message>& message, const InboxMessageSavedData& saved);
    void SaveInboxMessages();

    IMessageSource& m_source;
    RewardManager& m_rewards;
    std::vector<std::shared_ptr<InboxMessage>> m_messages;
    std::int64_t m_lastRequestTime = 0; // Seconds since 1970.
    Engine::Event<> m_onInboxRefreshed;
    Engine::Event<> m_onUnseenMessagesChanged;
    Engine::Subscription<bool> m_returned;
    Engine::Subscription<Core::NetworkState::Status> m_networkChanged;
};

} // namespace Game
