#include "tools/room_load/Attack.h"

#include "services/rooms/protocol/Messages.h"
#include "services/rooms/transport/MessageStream.h"

#include <chrono>
#include <functional>
#include <memory>
#include <random>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;
using namespace Rooms;
using namespace std::chrono_literals;

namespace
{

constexpr std::size_t LargeSize = 60'000;

using Random = std::mt19937;

struct Assault
{
    ByteQueue m_opening{};
    ByteQueue m_repeated{};
    bool m_reads = true;
    bool m_stays = true;
    std::size_t m_writtenAtOnce = SIZE_MAX;
    std::function<void(ByteQueue& stream)> m_addMore{}; // To what is repeated.
};

void Add(ByteQueue& stream, const Request& request)
{
    Bytes message;
    Encode(request, message);
    AppendMessage(stream, message);
}

Assault Greet(Random& random)
{
    Assault assault;
    Add(assault.m_opening, Hello{.m_application = "load/1", .m_userId = std::to_string(random())});
    return assault;
}

// In one of a few full rooms.
Assault JoinOthers(Random& random)
{
    Assault assault = Greet(random);
    Add(assault.m_opening,
        JoinRoom{JoinKind::JoinOrCreate, "attack " + std::to_string(random() % 30), {.m_maxPlayers = 32}});
    return assault;
}

// Their rooms stay for a while, so that there are as many as the server allows, and differ in the last property only.
Assault JoinRandomRooms(Random& random)
{
    Assault assault = Greet(random);
    for (int i = 0; i < 2; ++i)
    {
        JoinRoom request{JoinKind::RandomOrCreate, std::to_string(random())};
        request.m_options.m_emptyRoomTimeToLive = 5min;
        for (int property = 0; property < 8; ++property)
        {
            const std::string name = "property " + std::to_string(property);
            request.m_options.m_listedProperties.push_back(name);
            request.m_expected[name] = property < 7 ? 0 : int(random() % 2000);
        }
        request.m_options.m_properties = request.m_expected;
        Add(assault.m_repeated, request);
        Add(assault.m_repeated, LeaveRoom{});
    }
    return assault;
}

// Fifty such fill what an address may have. A little at a time, or their messages would take the space, not their
// rooms.
Assault FillRoom(Random& random)
{
    Assault assault = Greet(random);
    Add(assault.m_repeated, JoinRoom{JoinKind::Create, std::to_string(random())}); // Until there is space for it.
    assault.m_addMore = [property = 0](ByteQueue& stream) mutable
    {
        for (const int end = std::min(property + 4, 60); property < end; ++property)
            Add(stream, RoomPropertiesChange{{{std::to_string(property), Bytes(4000)}}});
    };
    return assault;
}

constexpr Assault (*Assaults[])(Random&) = {
    [](Random&) { return Assault(); }, // Says nothing.
    [](Random& random)                 // Nor does it end what it says.
    {
        Assault assault = Greet(random);
        const std::uint32_t size = MaxRequestSize;
        assault.m_opening.Append(std::as_bytes(std::span(&size, 1)));
        assault.m_opening.Append(Bytes(size - 1));
        return assault;
    },
    [](Random& random) // Asks for rooms by thousands of names.
    {
        Assault assault = Greet(random);
        RoomOptions options{.m_listedProperties = std::vector<std::string>(9000)};
        Add(assault.m_repeated, JoinRoom{JoinKind::RandomOrCreate, "names", options});
        return assault;
    },
    [](Random& random) // The same within what is allowed.
    {
        Assault assault = Greet(random);
        JoinRoom request{JoinKind::RandomOrCreate, "questions"};
        for (int i = 0; i < 8; ++i)
        {
            request.m_options.m_listedProperties.push_back(std::to_string(i));
            request.m_options.m_properties[std::to_string(i)] = i;
            request.m_expected[std::to_string(i)] = i / 7;
        }
        Add(assault.m_repeated, request);
        Add(assault.m_repeated, LeaveRoom{});
        return assault;
    },
    [](Random& random) // Leaves large rooms behind.
    {
        Assault assault = Greet(random);
        for (int i = 0; i < 8; ++i)
        {
            RoomOptions options{.m_emptyRoomTimeToLive = 5min, .m_properties = {{"large", Bytes(2 * LargeSize)}}};
            Add(assault.m_opening, JoinRoom{JoinKind::Create, std::to_string(random()), options});
            Add(assault.m_opening, LeaveRoom{});
        }
        return assault;
    },
    [](Random& random) // Shouts.
    {
        Assault assault = JoinOthers(random);
        Add(assault.m_repeated, RaiseEvent{0, {ReceiverGroup::All}, std::string_view(std::string(LargeSize, '!'))});
        return assault;
    },
    [](Random& random) // Babbles.
    {
        Assault assault = JoinOthers(random);
        for (int i = 0; i < 20; ++i)
            Add(assault.m_repeated, RaiseEvent{0, {ReceiverGroup::All}, std::string_view("!")});
        return assault;
    },
    [](Random& random) // Changes what it says of itself.
    {
        Assault assault = JoinOthers(random);
        Add(assault.m_repeated, PlayerPropertiesChange{0, {{"large", Bytes(LargeSize / 4)}}});
        return assault;
    },
    [](Random& random) // Never listens.
    {
        Assault assault = JoinOthers(random);
        Add(assault.m_repeated, Ping{});
        assault.m_reads = false;
        return assault;
    },
    [](Random& random) // Spells.
    {
        Assault assault = JoinOthers(random);
        Add(assault.m_repeated, RaiseEvent{0, {ReceiverGroup::All}, std::string_view(std::string(LargeSize, '!'))});
        assault.m_writtenAtOnce = 1;
        return assault;
    },
    [](Random& random) // Comes and goes.
    {
        Assault assault = Greet(random);
        assault.m_stays = false;
        return assault;
    }};

class Attacker
{
public:
    Attacker(
        asio::io_context& context, Attack::Kind kind, std::uint32_t address, std::uint16_t port, std::uint32_t seed)
        : m_kind(kind),
          m_address(address),
          m_port(port),
          m_random(seed),
          m_socket(context)
    {
    }

    void Act()
    {
        const auto now = std::chrono::steady_clock::now();
        if (!m_socket.is_open())
            Open();
        if (m_outgoing.IsEmpty() && now >= m_next)
        {
            m_outgoing.Append(m_assault.m_repeated.Content());
            if (m_assault.m_addMore)
                m_assault.m_addMore(m_outgoing);
            m_next = now + std::chrono::milliseconds(m_random() % (m_kind == Attack::Kind::RandomJoins ? 1000 : 500));
        }
        error_code error;
        std::span<const std::byte> rest = m_outgoing.Content();
        rest = rest.first(std::min(rest.size(), m_assault.m_writtenAtOnce));
        m_outgoing.Take(m_socket.write_some(asio::buffer(rest.data(), rest.size()), error));
        if (m_assault.m_reads && (!error || error == asio::error::would_block))
            m_socket.read_some(asio::buffer(m_received), error);
        if ((error && error != asio::error::would_block) || !m_assault.m_stays)
            m_socket.close(error);
    }

private:
    void Open()
    {
        m_assault = m_kind == Attack::Kind::RandomJoins ? JoinRandomRooms(m_random)
                    : m_kind == Attack::Kind::Hoard     ? FillRoom(m_random)
                                                        : Assaults[m_random() % std::size(Assaults)](m_random);
        m_outgoing = m_assault.m_opening;
        error_code error;
        m_socket.open(tcp::v4(), error);
        m_socket.bind({asio::ip::address_v4(m_address), 0}, error);
        m_socket.set_option(tcp::socket::linger(true, 0), error); // Or its ports would run out.
        m_socket.connect({asio::ip::address_v4::loopback(), m_port}, error);
        m_socket.non_blocking(true, error);
    }

    Attack::Kind m_kind;
    std::uint32_t m_address;
    std::uint16_t m_port;
    Random m_random;
    tcp::socket m_socket;
    Assault m_assault;
    ByteQueue m_outgoing;
    std::chrono::steady_clock::time_point m_next{};
    std::array<std::byte, 64 * 1024> m_received;
};

} // namespace

void Attack::Run(std::uint16_t port)
{
    asio::io_context context;
    std::vector<std::unique_ptr<Attacker>> attackers;
    const std::uint32_t addresses = m_kind == Kind::Hoard ? 20 : 4;
    for (std::uint32_t i = 0; i < 1000; ++i)
    {
        const std::uint32_t address = 0x7F000002 + i % addresses; // 127.0.0.2 and on.
        attackers.push_back(std::make_unique<Attacker>(context, m_kind, address, port, i));
    }
    while (!m_isOver)
        for (const auto& attacker : attackers)
            attacker->Act();
}
