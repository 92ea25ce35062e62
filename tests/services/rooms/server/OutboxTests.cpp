#include "services/rooms/server/Outbox.h"
#include "services/rooms/transport/MessageStream.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rooms;

TEST(OutboxTest, GivesAllMessagesInOrderHoweverMuchIsTaken)
{
    std::mt19937 random(1);
    Outbox outbox;
    ByteQueue sent;
    Bytes received;
    for (int i = 0; i < 3000; ++i)
    {
        const Bytes message(random() % 4 == 0 ? random() % 5000 : random() % 100, std::byte(random()));
        outbox.Append(Outbox::Message(message));
        AppendMessage(sent, message);
        std::size_t taken = random() % 4 == 0 ? random() % 20'000 : 0;
        const std::size_t before = received.size();
        for (const boost::asio::const_buffer& part : outbox.Content())
        {
            const auto* bytes = static_cast<const std::byte*>(part.data());
            const std::size_t size = std::min(part.size(), taken);
            received.insert(received.end(), bytes, bytes + size);
            taken -= size;
        }
        outbox.Take(received.size() - before);
        ASSERT_EQ(outbox.Size() + received.size(), sent.Content().size());
    }
    EXPECT_TRUE(std::ranges::equal(received, sent.Content().first(received.size())));
    EXPECT_GT(received.size(), 1'000'000);
}
