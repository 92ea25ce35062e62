/*
 * Runs a websocket relay for tests on one io_context thread. Clients send JSON requests as texts,
 * to ask the time or to join and leave rooms, and binary messages that are passed on to members of
 * a room. Accept and Read each start themselves again from their handlers, and Send queues what a
 * client is still to get. Clients and rooms are touched by those handlers alone while the thread
 * runs, so they need no lock; the received messages are handed out only after Stop has joined it.
 */
#include "tests/game/relay/RelayServer.h"

#include "engine/json/JSON.h"

#include <deque>
#include <map>
#include <thread>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;
using Engine::JsonDictionary;

namespace Realtime
{

namespace
{

// Handlers hold it by shared pointer, so the socket and the buffers live as long as any read or
// write on them is pending.
struct Client
{
    Client(tcp::socket socket, int number) : m_id("c" + std::to_string(number)), m_socket(std::move(socket)) {}

    std::string m_id;
    websocket::stream<tcp::socket> m_socket;
    boost::beast::flat_buffer m_incoming;
    // The front entry is the one being written. Adding to the end of a deque does not move it, so
    // its buffer stays valid meanwhile.
    std::deque<std::pair<bool, std::string>> m_outgoing; // Texts and others.
};

using ClientPointer = std::shared_ptr<Client>;

} // namespace

class RelayServer::Host
{
public:
    Host()
    {
        // Must come before the thread starts: run returns at once when the context has no work.
        Accept();
        m_thread = std::thread([this] { m_context.run(); });
    }
    ~Host() { Stop(); }

    // May run twice, from RelayServer::Stop and again from the destructor, hence the check for a
    // joinable thread. The rooms are cleared only after the join, when no handler can be using
    // them.
    void Stop()
    {
        m_context.stop();
        if (m_thread.joinable())
            m_thread.join();
        m_context.restart();
        m_rooms.clear();
    }

    // Declared before the acceptor, which is built on it and has to be destroyed first.
    asio::io_context m_context;
    // Port 0 lets the system choose a free one, which Port reads back from the acceptor.
    tcp::acceptor m_acceptor{m_context, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    std::vector<std::string> m_received;

private:
    void Accept()
    {
        m_acceptor.async_accept(
            [this](error_code, tcp::socket socket)
            {
                const auto client = std::make_shared<Client>(std::move(socket), ++m_clientCount);
                // Reading starts once the websocket handshake is over; meanwhile the next client
                // can already be accepted.
                client->m_socket.async_accept([this, client](error_code) { Read(client); });
                Accept();
            });
    }

    void Read(const ClientPointer& client)
    {
        client->m_socket.async_read(
            client->m_incoming,
            [this, client](error_code error, std::size_t)
            {
                if (error)
                {
                    // A lost connection counts as leaving. Each call of LeaveAny takes the client
                    // out of one room, so it is repeated until none is left.
                    while (!m_rooms.empty() && LeaveAny(client))
                        ;
                    return;
                }
                const std::string message = boost::beast::buffers_to_string(client->m_incoming.data());
                // Without this the next message would be appended to the one just handled.
                client->m_incoming.clear();
                m_received.push_back(message);
                if (client->m_socket.got_text())
                    Answer(client, *Engine::JSON::Deserialise(message).As<JsonDictionary>());
                else
                    PassOn(client, message);
                Read(client);
            });
    }

    void Answer(const ClientPointer& client, const JsonDictionary& request)
    {
        const auto action = request.Get<std::string>("action");
        const auto room = request.Get<std::string>("group_id");
        JsonDictionary data;
        if (action == "time")
            data["time"] = 1 + std::chrono::steady_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
        else if (action == "join_group")
        {
            // The newcomer is added first, so the list it gets includes itself, and whoever joined
            // an empty room is its host. When c2 joins c1, c1 hears of c2, and c2 gets the clients
            // c1 and c2 with c1 as host.
            m_rooms[room].push_back(client);
            TellOthers(client, room, "client_joined", client->m_id);
            std::vector<std::string> clients;
            for (const ClientPointer& member : m_rooms[room])
                clients.push_back(member->m_id);
            data["clients"] = clients;
            data["client_id"] = client->m_id;
            data["host_id"] = clients.front();
        }
        else if (action == "leave_group")
            Leave(client, room);
        JsonDictionary response;
        // The request's number goes back with the answer, so that the client can match the two.
        response["tid"] = request.Get<int>("tid");
        response["data"] = data;
        Send(client, true, Engine::JSON::Serialise(response));
    }

    void PassOn(const ClientPointer& from, const std::string& message)
    {
        // Takes the part between the first two colons. "g:R1:x" from c1 gives R1, and the others
        // in the room get "g:c1:R1:x".
        const std::string first = message.substr(2, message.find(':', 2) - 2);
        if (message[0] == 'g')
        {
            for (const ClientPointer& member : m_rooms[first])
                if (member != from)
                    Send(member, false, "g:" + from->m_id + ':' + message.substr(2));
            return;
        }
        // Here the first part is the receiver. For "u:c2:R1:x" the rest starts at 2 + 3 = 5 and is
        // "R1:x"; c2 gets "u:c1:R1:x" if it is in R1, and otherwise the message is dropped.
        const std::string rest = message.substr(first.size() + 3);
        for (const ClientPointer& member : m_rooms[rest.substr(0, rest.find(':'))])
            if (member->m_id == first)
                Send(member, false, "u:" + from->m_id + ':' + rest);
    }

    bool LeaveAny(const ClientPointer& client)
    {
        for (const auto& [name, members] : m_rooms)
            if (std::ranges::find(members, client) != members.end())
                return Leave(client, std::string(name)), true;
        return false;
    }

    void Leave(const ClientPointer& client, const std::string& room)
    {
        // Has to be asked before the client is erased. If c1 leaves c1, c2 and c3, the others
        // first hear client_left about c1, then host_changed about c2, the new front; c2 itself
        // hears it too.
        const bool wasHost = m_rooms[room].front() == client;
        TellOthers(client, room, "client_left", client->m_id);
        std::erase(m_rooms[room], client);
        if (wasHost && !m_rooms[room].empty())
            TellOthers(client, room, "host_changed", m_rooms[room].front()->m_id);
    }

    void TellOthers(const ClientPointer& client, const std::string& room, const char* event, const std::string& about)
    {
        JsonDictionary news;
        news["event"] = event;
        news["group_id"] = room;
        news["client_id"] = about;
        for (const ClientPointer& member : m_rooms[room])
            if (member != client)
                Send(member, true, Engine::JSON::Serialise(news));
    }

    void Send(const ClientPointer& client, bool isText, std::string message)
    {
        client->m_outgoing.emplace_back(isText, std::move(message));
        // A size of 1 means that no write is running, so one is started. Otherwise the handler of
        // the running write goes on to this message, as a websocket stream allows only one write
        // at a time.
        if (client->m_outgoing.size() == 1)
            Write(client);
    }

    void Write(const ClientPointer& client)
    {
        client->m_socket.text(client->m_outgoing.front().first);
        client->m_socket.async_write(
            asio::buffer(client->m_outgoing.front().second),
            [this, client](error_code error, std::size_t)
            {
                // The buffer being written points into this entry, so it may be removed only now.
                client->m_outgoing.pop_front();
                if (!error && !client->m_outgoing.empty())
                    Write(client);
            });
    }

    int m_clientCount = 0;
    std::map<std::string, std::vector<ClientPointer>> m_rooms; // The host first.
    std::thread m_thread;
};

RelayServer::RelayServer() : m_host(std::make_unique<Host>()) {}
// Defined here, where Host is a complete type, as unique_ptr needs that to delete it.
RelayServer::~RelayServer() = default;

std::uint16_t RelayServer::Port() const
{
    return m_host->m_acceptor.local_endpoint().port();
}

std::vector<std::string> RelayServer::Stop()
{
    // The thread must have ended before its list is moved out. Resetting the host then closes the
    // port and the connections, and leaves nothing for a later Port or Stop to use.
    m_host->Stop();
    std::vector<std::string> received = std::move(m_host->m_received);
    m_host.reset();
    return received;
}

} // namespace Realtime
