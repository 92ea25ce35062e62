#include "services/rooms/protocol/Messages.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rooms;

namespace
{

const Properties s_properties = {{"bool", true},  {"int", 7},        {"long", std::int64_t(1) << 40},
                                 {"double", 0.5}, {"text", "Grüße"}, {"bytes", Bytes{std::byte(0), std::byte(255)}}};

Room MakeRoom()
{
    Room room;
    room.m_name = "EU1234";
    room.m_properties = s_properties;
    room.m_listedProperties = {"int", "text"};
    room.m_playerTimeToLive = std::chrono::seconds(30);
    room.m_players = {{1, {1, "11", true, false, {}}}, {2, {2, "12", false, true, s_properties}}};
    room.m_masterClientId = 2;
    room.m_revision = 7;
    return room;
}

const std::vector<Request> s_requests = {
    Ping{5},
    Hello{1, "game/1.0", "11", "secret"},
    JoinRoom{JoinKind::RandomOrCreate, "EU1234", MakeRoom(), s_properties, {"US1234"}, s_properties},
    LeaveRoom{true},
    RaiseEvent{1, {ReceiverGroup::All, {2, 3}}, std::string_view("hello"), 7},
    RaiseEvent{0, {}, std::as_bytes(std::span("bytes"))},
    AskForOtherHost{},
    PlayerPropertiesChange{1, s_properties},
    RoomPropertiesChange{s_properties},
    RoomOptionsChange{.m_isOpen = false, .m_emptyRoomTimeToLive = std::chrono::seconds(2)},
    PlayerKick{3, true, DisconnectCause::ClientTimeout, 7},
    WhoIsThere{}};

const std::vector<Notice> s_notices = {
    Pong{5, 1234567890123},
    Welcome{},
    Goodbye{DisconnectCause::ServerTimeout},
    ErrorInfo{"text"},
    JoinFailed{JoinKind::Create, ReturnCode::RoomFull, "full"},
    RoomJoined{MakeRoom(), 2, true},
    RoomLeft{},
    RoomEvent{2, 10, std::string_view("hello"), true},
    PlayerEntered{MakeRoom().m_players.at(2)},
    PlayerLeft{1, true, 2},
    MasterClientChange{2},
    Kicked{DisconnectCause::ClientTimeout}};

template<class Message>
Bytes Encoded(const Message& message)
{
    Bytes bytes;
    Encode(message, bytes);
    return bytes;
}

std::optional<Request> Decode(const Request&, const Bytes& bytes)
{
    return DecodeRequest(bytes);
}
std::optional<Notice> Decode(const Notice&, const Bytes& bytes)
{
    return DecodeNotice(bytes);
}

// Damaged messages are refused, or read as another message that is whole: one that writes and reads as itself.
template<class Message>
void DamageAtRandom(const std::vector<Message>& messages, std::mt19937& random)
{
    const auto below = [&random](std::size_t end) { return std::size_t(random() % end); };
    for (int i = 0; i < 20'000; ++i)
    {
        Bytes bytes = Encoded(messages[below(messages.size())]);
        for (std::size_t changes = below(4); changes > 0; --changes)
            bytes[below(bytes.size())] = std::byte(random());
        bytes.resize(below(4) == 0 ? below(bytes.size() + 8) : bytes.size());
        if (const std::optional<Message> read = Decode(messages[0], bytes))
        {
            const Bytes written = Encoded(*read);
            const std::optional<Message> again = Decode(*read, written);
            ASSERT_TRUE(again);
            ASSERT_EQ(Encoded(*again), written);
        }
    }
}

} // namespace

TEST(MessagesTest, EveryMessageReadsAsItWasWrittenAndNeverInPart)
{
    const auto check = [](const auto& message)
    {
        Bytes bytes = Encoded(message);
        const auto read = Decode(message, bytes);
        ASSERT_TRUE(read) << message.index();
        EXPECT_EQ(read->index(), message.index());
        EXPECT_EQ(Encoded(*read), bytes);

        bytes.push_back({});
        EXPECT_FALSE(Decode(message, bytes)) << message.index();
        for (bytes.pop_back(); !bytes.empty();)
        {
            bytes.pop_back();
            EXPECT_FALSE(Decode(message, bytes)) << message.index() << " cut to " << bytes.size();
        }
    };
    std::ranges::for_each(s_requests, check);
    std::ranges::for_each(s_notices, check);

    const std::optional<Notice> joined = DecodeNotice(Encoded(s_notices[5]));
    EXPECT_EQ(std::get<RoomJoined>(*joined).m_room, MakeRoom());
}

TEST(MessagesTest, DamagedMessagesAreHarmless)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    DamageAtRandom(s_requests, random);
    DamageAtRandom(s_notices, random);
}
