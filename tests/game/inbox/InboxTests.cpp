#include "engine/json/JSON.h"
#include "game/inbox/RIROInboxManager.h"
#include "tests/game/economy/EconomyFixture.h"

#include <gmock/gmock.h>

using namespace Game;
using Orvane::Message;
using testing::ElementsAre;

namespace
{

class InboxTest : public EconomyFixture, public IMessageSource, private Orvane::IMessageMarkReadService
{
protected:
    InboxTest() { SignIn(); }
    static void SignIn() { PlayerProfile::SetString(RIROSave::SESSION_KEY, "theirs"); }

    bool IsReady() const override { return true; }
    Engine::Task<bool> Refresh() override
    {
        ++m_requests;
        co_return true;
    }
    std::vector<std::shared_ptr<Message>> AllMessages() const override { return m_sent; }
    Engine::Task<bool> MarkMessageRead(const Message&) override
    {
        ++m_marks;
        return m_answer.GetTask();
    }

    void Send(const std::string& guid, int starts, const char* data, int type = 1, bool isForAll = false)
    {
        auto message = std::make_shared<Message>();
        message->m_guid = guid;
        message->m_startingTime = starts;
        message->m_type = Orvane::MessageTypes(type);
        message->m_recipientType = isForAll ? Message::MessageRecipientType::App : Message::MessageRecipientType::User;
        message->m_data = *Engine::JSON::Parse(data).As<Engine::JsonDictionary>();
        message->m_markReadService = this;
        m_sent.push_back(std::move(message));
    }

    std::vector<std::string> Titles()
    {
        std::vector<std::string> titles;
        for (const RIROInboxManager::Message& message : m_inbox->Messages())
            titles.push_back(message->m_data.m_title);
        return titles;
    }

    std::vector<std::shared_ptr<Message>> m_sent;
    Engine::Completion<bool> m_answer;
    int m_requests = 0;
    int m_marks = 0;
    std::optional<RIROInboxManager> m_inbox{std::in_place, *this, m_economy->m_rewards};
};

} // namespace

TEST_F(InboxTest, ListsWhatItCanReadTheNewestFirst)
{
    Send("a", 10, R"({"title": "A", "type": 3})");
    Send("bad", 11, R"({"title": "Bad", "Customisation Type": 0, "Customisation ID": 99})");
    Send("b", 12, R"({"title": "B", "External Link": "x", "Speed Boosts": 2, "Currency Quantity": 100,
        "Customisation Type": 1, "Customisation ID": -1})");
    Send("social", 13, R"({"title": "Social"})", 7);
    Send("empty", 14, "{}");
    Send("c", 10, R"({"title": "C"})");
    m_inbox->RefreshMessages();
    EXPECT_THAT(Titles(), ElementsAre("B", "A", "C"));
    EXPECT_TRUE(m_inbox->Messages()[0]->m_data.ShowLinkButton());
    EXPECT_EQ(m_inbox->Messages()[0]->m_data.m_reward.GetPrizes().size(), 2U);
    EXPECT_TRUE(m_inbox->Messages()[1]->m_data.ShowDismissButton());

    EXPECT_EQ(m_inbox->UnseenMessagesAmount(), 3U);
    m_inbox->SetAllMessagesToSeen();
    m_inbox.emplace(*this, m_economy->m_rewards);
    m_inbox->RefreshMessages();
    EXPECT_EQ(m_inbox->UnseenMessagesAmount(), 0U);
}

TEST_F(InboxTest, AsksNowAndThen)
{
    for (const auto& [seconds, requests] : {std::pair(0, 1), std::pair(300, 1), std::pair(1, 2), std::pair(0, 2)})
    {
        m_clock->Advance(std::chrono::seconds(seconds));
        m_inbox->RefreshMessages();
        EXPECT_EQ(m_requests, requests);
    }
    m_inbox->RefreshMessages(true);
    EXPECT_EQ(m_requests, 3);
}

TEST_F(InboxTest, AGiftIsCollectedOnceWhateverTheBackEndHears)
{
    Send("gift", 10, R"({"Currency Quantity": 100})");
    Send("for all", 9, R"({"Currency Quantity": 20})", 1, true);
    m_inbox->RefreshMessages();
    const RIROInboxManager::Message gift = m_inbox->Messages().at(0);
    m_inbox->RefreshMessages(true); // The list is another one now.
    m_answer.SetResult(false);
    EXPECT_TRUE(m_inbox->MarkMessageRead(gift));
    EXPECT_FALSE(m_inbox->MarkMessageRead(gift));
    EXPECT_TRUE(m_inbox->MarkMessageRead(m_inbox->Messages().at(1)));
    EXPECT_EQ(m_economy->m_currency.Coins(), 120);
    EXPECT_EQ(m_marks, 1);
    m_inbox->RefreshMessages(true);
    EXPECT_EQ(m_marks, 2) << "told again";

    // The back-end may forget a message for a while, and the game may start again.
    const auto sent = std::exchange(m_sent, {});
    m_inbox->RefreshMessages(true);
    m_sent = sent;
    m_inbox.emplace(*this, m_economy->m_rewards);
    m_inbox->RefreshMessages();
    EXPECT_FALSE(m_inbox->MarkMessageRead(m_inbox->Messages().at(0)));
    EXPECT_EQ(m_economy->m_currency.Coins(), 120);
}

// As when a cloud save is loaded that is older.
TEST_F(InboxTest, AnotherProfileKnowsNothingOfGiftsThatWereCollected)
{
    Send("gift", 10, R"({"Currency Quantity": 100})");
    m_answer.SetResult(true);
    m_inbox->RefreshMessages();
    EXPECT_TRUE(m_inbox->MarkMessageRead(m_inbox->Messages().at(0)));
    PlayerProfile::DeleteAll();
    m_inbox->RefreshMessages(true);
    EXPECT_FALSE(m_inbox->MarkMessageRead(m_inbox->Messages().at(0))); // Nobody knows yet whose they are.
    SignIn();
    EXPECT_TRUE(m_inbox->MarkMessageRead(m_inbox->Messages().at(0)));
    EXPECT_EQ(m_economy->m_currency.Coins(), 100);
}
