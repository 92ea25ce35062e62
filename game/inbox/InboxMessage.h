#pragma once

#include "engine/text/EnumNames.h"
#include "game/economy/RewardInstance.h"
#include "packages/orvane/services/Message.h"

#include <chrono>
#include <memory>

namespace Game
{

// What the back-end wrote into a message.
struct InboxMessageData
{
    enum class MessageType : int
    {
        None = 0,
        Gift = 1,
        InfoNotDismissable = 2,
        InfoDismissable = 3,
        ExternalLink = 4,
        ExternalLinkAndGift = 5,
        EventIgnores = 6,
        Social = 7,
        Leaderboard = 8,
        LeaderboardReward = 9,
        Debug = 10
    };
    enum class MessageIcon : int
    {
        Message = 0,
        Gift = 1,
        Link = 2
    };

    // Data that makes no sense, or gives a cosmetic item that the game doesn't know, is an exception. Of what staff
    // writes, nothing is forgiven, not even a field that the game doesn't know.
    explicit InboxMessageData(const Orvane::Message& message, bool isByStaff = false);

    bool ShowLinkButton() const { return !m_externalLink.empty(); }
    bool ShowGiftButton() const { return m_reward.IsNotEmpty(); }
    bool ShowDismissButton() const { return m_type == MessageType::InfoDismissable; }

    MessageType m_type = MessageType::None;
    MessageIcon m_icon = MessageIcon::Message;
    std::string m_title;
    std::string m_body;
    std::string m_externalLink;
    RewardInstance m_reward;
};

// What the player has done with a message, which is kept in the profile.
struct InboxMessageSavedData
{
    std::string m_guid;
    bool m_isSeen = false; // In the list.
    bool m_isRead = false; // Dismissed, followed or collected.

    void Visit(Engine::Archive& archive);
};

struct InboxMessage
{
    const std::string& GUID() const { return m_baseMessage->m_guid; }
    std::int64_t StartTime() const { return m_baseMessage->m_startingTime; }
    std::chrono::seconds GetTimeLeft() const;
    bool IsMessageExpired() const { return GetTimeLeft().count() < 0; }

    std::shared_ptr<Orvane::Message> m_baseMessage;
    InboxMessageData m_data;
    bool m_isSeen = false;
    bool m_isRead = false;
};

} // namespace Game
