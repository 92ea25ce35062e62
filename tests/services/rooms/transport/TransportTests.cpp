#include "engine/time/ClockSource.h"
#include "services/rooms/transport/DelayedLink.h"
#include "services/rooms/transport/MessageStream.h"

#include <deque>
#include <random>

#include <gtest/gtest.h>

using namespace Rooms;
using namespace std::chrono_literals;

namespace
{

// Gives back what it is sent.
class EchoLink : public Link
{
public:
    void Send(std::span<const std::byte> message) override { m_messages.emplace_back(message.begin(), message.end()); }
    bool Receive(Bytes& message) override
    {
        if (m_messages.empty())
            return false;
        message = std::move(m_messages.front());
        m_messages.pop_front();
        return true;
    }
    LinkState State() const override { return LinkState::Open; }

private:
    std::deque<Bytes> m_messages;
};

} // namespace

TEST(MessageStreamTest, FindsTheMessagesHoweverTheStreamIsCut)
{
    std::mt19937 random(1);
    std::vector<Bytes> sent(200);
    ByteQueue stream;
    for (Bytes& message : sent)
    {
        message.assign(random() % 100, std::byte(random()));
        AppendMessage(stream, message);
    }

    MessageStream reader(100);
    std::vector<Bytes> received;
    for (std::span<const std::byte> rest = stream.Content(); !rest.empty();)
    {
        const std::size_t size = std::min<std::size_t>(rest.size(), random() % 300);
        reader.Append(rest.first(size));
        rest = rest.subspan(size);
        while (const auto message = reader.Next())
            received.emplace_back(message->begin(), message->end());
    }
    EXPECT_EQ(received, sent);
    EXPECT_FALSE(reader.IsBroken());

    stream.Take(stream.Content().size());
    AppendMessage(stream, Bytes(101));
    reader.Append(stream.Content().first(4));
    EXPECT_FALSE(reader.Next());
    EXPECT_TRUE(reader.IsBroken());
}

TEST(DelayedLinkTest, DelaysMessagesAndKeepsTheirOrder)
{
    Engine::VirtualClockSource clock;
    LinkConditions conditions{.m_delay = 20ms, .m_jitter = 30ms};
    const auto link =
        WithConditions([](const std::string&) { return std::make_unique<EchoLink>(); }, conditions, clock, 1)("");

    std::vector<std::chrono::nanoseconds> trips;
    std::vector<std::chrono::nanoseconds> sent;
    Bytes message;
    for (int i = 0; i < 1000; ++i)
    {
        conditions.m_isDown = i >= 500 && i < 600;
        if (i < 900)
        {
            link->Send(Bytes(sent.size()));
            sent.push_back(clock.Monotonic());
        }
        while (link->Receive(message))
        {
            ASSERT_EQ(message.size(), trips.size());
            ASSERT_FALSE(conditions.m_isDown);
            trips.push_back(clock.Monotonic() - sent[trips.size()]);
        }
        clock.Advance(1ms);
    }
    ASSERT_EQ(trips.size(), 900);
    const auto [fastest, slowest] = std::ranges::minmax(std::span(trips).first(300));
    EXPECT_GE(fastest, 40ms);
    EXPECT_LE(slowest, 102ms);
    EXPECT_GT(slowest - fastest, 10ms);
}
