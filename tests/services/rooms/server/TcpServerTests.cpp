/*
 * Runs a TcpServer on a thread of its own and plays against it with clients that connect through
 * TCP links on localhost. The fixture starts the server, Meet brings the peers into one room, and
 * the tests raise events and compare the news gathered by each peer. Clients are serviced on the
 * test's thread, so waiting goes through Wait, which keeps them running. A test that replaces
 * m_server must call Stop first, because the thread is still inside Run on the old object.
 */
#include "services/rooms/server/TcpServer.h"
#include "services/rooms/transport/TcpLink.h"
#include "tests/services/rooms/RoomWorld.h"

#include <algorithm>
#include <deque>
#include <map>
#include <thread>

#include <gtest/gtest.h>

using namespace Rooms;
using namespace std::chrono_literals;

namespace
{

class TcpServerTest : public testing::Test
{
protected:
    ~TcpServerTest() override { Stop(); }

    // Can run twice, from a test and again from the destructor; the second time the thread is no
    // longer joinable. It needs a non-null m_server.
    void Stop()
    {
        m_server->Stop();
        if (m_thread.joinable())
            m_thread.join();
    }

    ConnectionSettings Settings() const { return {"game", "1.0", {{"EU", m_address}}}; }

    // Plays on until the condition holds.
    bool Wait(const std::vector<Peer*>& peers, const std::function<bool()>& condition)
    {
        const auto end = m_clock.Monotonic() + 10s;
        while (!condition() && m_clock.Monotonic() < end)
        {
            for (Peer* peer : peers)
                peer->m_client.Service();
            std::this_thread::sleep_for(1ms);
        }
        // Asks once more, so a condition that held in the loop is evaluated again. Conditions with
        // side effects must bear that.
        return condition();
    }

    // Until each knows all others, who may hear of a newcomer later than the newcomer does.
    void Meet(const std::vector<Peer*>& peers)
    {
        for (Peer* peer : peers)
        {
            EXPECT_TRUE(peer->m_client.Connect(Settings()));
            ASSERT_TRUE(Wait(peers, [&] { return peer->m_client.IsConnected(); }));
            // The room has exactly as many places as there are peers, and the cast limits a test
            // to 255. Joining one by one makes the actor numbers follow the order of the list.
            peer->m_client.JoinOrCreateRoom("A", {.m_maxPlayers = std::uint8_t(peers.size())});
            ASSERT_TRUE(Wait(peers, [&] { return peer->m_client.CurrentRoom() != nullptr; }));
        }
        const auto knowsAll = [&](Peer* peer)
        {
            const auto* room = peer->m_client.CurrentRoom();
            return room && room->m_players.size() == peers.size();
        };
        ASSERT_TRUE(Wait(peers, [&] { return std::ranges::all_of(peers, knowsAll); }));
    }

    Engine::SystemClockSource m_clock;
    // Declaration order matters: the thread uses m_server as soon as it starts, and m_address
    // needs the port chosen for 0.
    std::unique_ptr<TcpServer> m_server = std::make_unique<TcpServer>(0);
    std::thread m_thread{[this] { m_server->Run(); }};
    std::string m_address = "localhost:" + std::to_string(m_server->Port());
};

} // namespace

TEST_F(TcpServerTest, PlayersMeetOverSockets)
{
    Peer first("1", OpenTcpLink, m_clock);
    Peer second("2", OpenTcpLink, m_clock);
    ASSERT_NO_FATAL_FAILURE(Meet({&first, &second}));

    // More than the sockets take at once.
    const Bytes large(65'535);
    first.TakeNews();
    for (int i = 0; i < 12; ++i)
        EXPECT_TRUE(second.m_client.RaiseEvent(0, large));
    second.m_client.RaiseEvent(1, "end");
    ASSERT_TRUE(Wait({&first, &second}, [&] { return first.m_news.size() >= 13; }));
    // The twelve large events make 786,420 bytes, and the small one raised last must still arrive
    // last.
    News expected(12, "event 2 0 bytes");
    expected.push_back("event 2 1 end");
    EXPECT_EQ(first.TakeNews(), expected);

    // Bad messages end their own connection only.
    for (const std::size_t size : {1, 200'000})
    {
        const std::unique_ptr<Link> stranger = OpenTcpLink(m_address);
        Bytes message;
        ASSERT_TRUE(Wait({}, [&] { return stranger->Receive(message) || stranger->State() == LinkState::Open; }));
        stranger->Send(Bytes(size, std::byte(99)));
        // Receive comes first to drain messages that arrived before the close.
        EXPECT_TRUE(Wait({}, [&] { return !stranger->Receive(message) && stranger->State() == LinkState::Closed; }));
    }
    second.m_client.RaiseEvent(1, "still here");
    EXPECT_TRUE(Wait({&first, &second}, [&] { return first.m_news == News{"event 2 1 still here"}; }));

    Stop();
    // Destroys the old server but leaves a valid object for the destructor's Stop. Nobody calls
    // Run on the new one, and m_address keeps the old port.
    m_server = std::make_unique<TcpServer>(0);
    EXPECT_TRUE(Wait({&first}, [&] { return first.m_news.size() == 3; }));
    EXPECT_EQ(first.m_news[2], "disconnected 4");
    // True only means that the attempt began; its failure arrives as the fourth piece of news.
    EXPECT_TRUE(first.m_client.ReconnectAndRejoin());
    EXPECT_TRUE(Wait({&first}, [&] { return first.m_news.size() == 4; }));
    EXPECT_EQ(first.m_news[3], "disconnected 1");
}

// So many at once that several threads write to them.
TEST_F(TcpServerTest, EverybodyHearsEachPlayerInOrder)
{
    constexpr int Players = 24;
    constexpr int Events = 100;
    // A deque keeps its elements in place as it grows, so the pointers in peers stay valid.
    std::deque<Peer> players;
    std::vector<Peer*> peers;
    for (int number = 1; number <= Players; ++number)
        peers.push_back(&players.emplace_back(std::to_string(number), OpenTcpLink, m_clock));
    ASSERT_NO_FATAL_FAILURE(Meet(peers));
    for (Peer* peer : peers)
        peer->TakeNews();

    for (int event = 0; event < Events; ++event)
        for (Peer* peer : peers)
        {
            peer->m_client.RaiseEvent(1, std::to_string(event));
            peer->m_client.Service();
        }
    // 23 others with 100 events each make 2,300.
    constexpr std::size_t Heard = (Players - 1) * Events;
    const auto hasAll = [](const Peer* peer) { return peer->m_news.size() >= Heard; };
    ASSERT_TRUE(Wait(peers, [&] { return std::ranges::all_of(peers, hasAll); }));
    for (const Peer* peer : peers)
    {
        std::map<std::string, int> next; // By sender.
        for (const std::string& news : peer->m_news)
        {
            // The search starts at the sender's number, past the space before it. In "event 1 1 0"
            // it would otherwise match sender 1 itself at position 5; from 6 it finds the event
            // code and leaves "event 1".
            const std::string sender = news.substr(0, news.find(" 1 ", 6));
            ASSERT_EQ(news, sender + " 1 " + std::to_string(next[sender]++));
        }
    }
}

// More arrives from them while the server gives them up.
TEST_F(TcpServerTest, WhoTalksAndNeverListensIsLostAtOnce)
{
    Stop();
    // The limits are so high, and the allowed silence so much longer than Wait's ten seconds, that
    // neither should end the talker's connection first.
    m_server = std::make_unique<TcpServer>(
        0, ServerLimits{
               .m_messageRate = 1e9, .m_messageBurst = 1e9, .m_byteRate = 1e12, .m_byteBurst = 1e12, .m_silence = 60s});
    m_thread = std::thread([this] { m_server->Run(); });
    m_address = "localhost:" + std::to_string(m_server->Port());
    Peer witness("1", OpenTcpLink, m_clock);
    Peer talker("2", OpenTcpLink, m_clock);
    ASSERT_NO_FATAL_FAILURE(Meet({&witness, &talker}));

    const auto isLost = [&]
    {
        // Each check sends the talker 200,000 bytes of its own events. It is missing from Wait's
        // peers, so its client is not serviced meanwhile.
        for (int i = 0; i < 20; ++i)
            talker.m_client.RaiseEvent(0, Bytes(10'000), {.m_targetActors = {2}});
        return witness.m_news.back() == "left 2";
    };
    EXPECT_TRUE(Wait({&witness}, isLost)) << witness.m_news.back();
}
