/*
 * Checks what the inbox popup offers as messages are collected, dismissed, expire or arrive. The
 * fixture sends a gift of 70 and refreshes the inbox before it opens the popup by way of the
 * settings; the tests then compare the buttons in sight.
 */
#include "game/economy/CurrencyManager.h"
#include "game/economy/Economy.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/online/RealtimeManager.h"
#include "tests/game/screens/ScreensTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace Game
{

class InboxPopupTest : public ScreensTest
{
protected:
    InboxPopupTest()
    {
        m_backEnd.SendGift(std::int64_t(m_game.Player().Id()), 70);
        Inbox().RefreshMessages(true);
        Pass(0.5F);
        Flow().Trigger("Settings");
        Rest();
        Flow().Trigger("InboxPopup");
        Rest();
    }

    RIROInboxManager& Inbox() const { return *Flow().Game().m_inbox; }
    // Of the messages that are seen, in no order.
    static std::multiset<std::string> Buttons()
    {
        // A multiset keeps equal names, so two gifts count as two, and it sorts them, so
        // ElementsAre has to list them alphabetically.
        std::multiset<std::string> names;
        for (const auto* button : Engine::FindObjects<Engine::Button>())
            if (button->Name() != "CloseButton" && button->GetTransform().Parent()->Name() == "Buttons")
                names.insert(button->Name());
        return names;
    }
};

TEST_F(InboxPopupTest, PressingTwiceCollectsAGiftOnceAndLeavesTheNextMessage)
{
    EXPECT_THAT(Buttons(), ElementsAre("CollectButton", "DismissButton"));
    EXPECT_EQ(Inbox().UnseenMessagesAmount(), 0U);
    const std::int64_t coins = Flow().Game().m_economy.m_currency.Coins();

    auto* collect = Find<Engine::Button>("CollectButton");
    // No picture passes between the two presses, so the second comes before the popup could be
    // drawn anew. The coins may still rise by 70 only.
    collect->m_onClick.Raise();
    collect->m_onClick.Raise();
    EXPECT_EQ(Flow().Game().m_economy.m_currency.Coins(), coins + 70);
    Rest();
    EXPECT_EQ(Active(), "RewardPopup");

    Fire("Back");
    EXPECT_EQ(Active(), "InboxPopup");
    EXPECT_THAT(Buttons(), ElementsAre("DismissButton"));
    Press("DismissButton");
    EXPECT_TRUE(Buttons().empty());
    EXPECT_TRUE(Find<Engine::Transform>("NoMessages"));
}

TEST_F(InboxPopupTest, WhatHasExpiredGoes)
{
    // Sixty days: the gift is gone by then, while the message that can only be dismissed stays.
    m_clock->Advance(std::chrono::hours(24 * 60));
    Pass(0.1F);
    EXPECT_THAT(Buttons(), ElementsAre("DismissButton"));
}

TEST_F(InboxPopupTest, IsReadAnewWhenThePlayerComesBack)
{
    m_backEnd.SendGift(std::int64_t(m_game.Player().Id()), 30);
    m_game.Application().Pause(true);
    // The test doesn't call RefreshMessages here; the second gift has to show up through the
    // return alone.
    m_clock->Advance(std::chrono::minutes(10));
    m_game.Application().Pause(false);
    Pass(0.5F);
    EXPECT_THAT(Buttons(), ElementsAre("CollectButton", "CollectButton", "DismissButton"));
}

} // namespace Game
