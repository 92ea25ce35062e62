/*
 * Simulates a room and its members' connections on a clock that moves only in Advance. What a
 * member does travels to the room through Enqueue and takes effect there on arrival; what the room
 * answers travels back through Tell and waits until that member calls Service. Both ways add delay
 * and jitter but keep the order. Host changes and connections are numbered, so that what was sent
 * under an earlier host or to an earlier stay can be told apart.
 */
#include "tests/packages/rollback/support/TestRoom.h"

namespace Rollback
{

void TestRoom::Advance(int milliseconds)
{
    const std::int64_t end = m_now + milliseconds;
    while (!m_onTheWay.empty() && m_onTheWay.begin()->first <= end)
    {
        // Taken out before it runs, as it may put new happenings on the way. Those are delayed
        // from its own time, not from the end: in an Advance from 100 to 150, one at 120 may add
        // another for 140, which still runs.
        const auto next = m_onTheWay.extract(m_onTheWay.begin());
        m_now = next.key();
        next.mapped()();
    }
    m_now = end;
}

void TestRoom::Join(TestNetwork& network)
{
    const std::string& id = network.m_id;
    m_networks[id] = &network;
    network.m_connected = true;
    network.m_desynced = false;
    Enqueue(
        id,
        [this, id, connection = ++network.m_connection]
        {
            m_connections[id] = connection;
            m_members.push_back(id);
            if (m_host.empty())
                m_host = id;
            // The lists are copied now, as the room may have changed by the time they arrive.
            // Later changes follow in the same queue and build on this copy.
            Tell(
                id,
                [members = m_members, connections = m_connections, host = m_host,
                 changes = m_hostChanges](TestNetwork& joined)
                {
                    joined.m_hostChanges = changes;
                    joined.m_players = members;
                    joined.m_connections = connections;
                    joined.m_host = host;
                    joined.RoomJoinCompleted();
                });
            TellAll(
                [id, connection](TestNetwork& other)
                {
                    other.m_players.push_back(id);
                    other.m_connections[id] = connection;
                    other.AddPlayer(id);
                },
                id);
        });
}

void TestRoom::Leave(const std::string& member)
{
    Enqueue(member, [this, member] { Remove(member); });
}

void TestRoom::ThrowOut(const std::string& by, const std::string& member, int connection)
{
    Enqueue(
        by,
        [this, by, member, connection]
        {
            // Connection 0 throws out a member whoever asks. Otherwise the asker must still be
            // host on arrival, and the member must not have left and come back since.
            if (std::ranges::find(m_members, member) == m_members.end() ||
                (connection != 0 && (by != m_host || connection != m_connections[member])))
                return;
            Tell(member, [](TestNetwork& network) { network.m_desynced = true; });
            Remove(member);
        });
}

void TestRoom::MakeHost(const std::string& by, const std::string& member)
{
    Enqueue(
        by,
        [this, member]
        {
            if (member != m_host && std::ranges::find(m_members, member) != m_members.end())
            {
                NameHost(member);
                TellAll([member](TestNetwork& network) { network.HearOfHost(member); });
            }
        });
}

void TestRoom::Send(TestNetwork& from, std::string_view to, std::span<const std::uint8_t> bytes, bool returns)
{
    const auto message = std::make_shared<Message>();
    message->m_from = from.m_id;
    message->m_to = to;
    // The connection as the sender knows it, so a message to somebody who has meanwhile rejoined
    // is dropped in Deliver.
    message->m_toConnection = to.empty() ? 0 : from.m_connections[message->m_to];
    message->m_bytes.assign(bytes.begin(), bytes.end());
    message->m_hostChanges = from.m_hostChanges;
    message->m_tag = from.m_tag;
    message->m_returns = returns;
    Enqueue(
        from.m_id,
        [this, message]
        {
            message->m_fromMember = std::ranges::find(m_members, message->m_from) != m_members.end();
            // Being host is not enough: the sender must also have heard of the latest change. If
            // the room has counted 3 and the sender knew of 2, the message does not count as the
            // host's.
            message->m_fromHost = message->m_from == m_host && message->m_hostChanges == m_hostChanges;
            if (m_onMessage)
                m_onMessage(*message);
            if (message->m_fromMember)
                Deliver(message);
        });
}

void TestRoom::Enqueue(const std::string& member, Happening happening)
{
    const TestNetwork& network = *m_networks[member];
    std::int64_t& last = m_lastArrival[member];
    // Never earlier than the member's previous happening. At time 1000 with delay 50 and jitter
    // 20, one drawn for 1052 waits until 1065 if the last was due then. The added 1 allows a
    // jitter of 0. The member must have called Join before.
    last = std::max(last, m_now + network.m_delay + std::int64_t(m_random() % unsigned(network.m_jitter + 1)));
    m_onTheWay.emplace(last, std::move(happening));
}

void TestRoom::TellAll(const std::function<void(TestNetwork&)>& tell, const std::string& except)
{
    for (const std::string& member : m_members)
        if (member != except)
            Tell(member, tell);
}

void TestRoom::Tell(const std::string& member, std::function<void(TestNetwork&)> tell)
{
    TestNetwork& network = *m_networks[member];
    const std::int64_t time = m_now + network.m_delay + std::int64_t(m_random() % unsigned(network.m_jitter + 1));
    const std::int64_t last = network.m_arrivals.empty() ? 0 : network.m_arrivals.back().m_time;
    network.m_arrivals.push_back({std::max(time, last), m_connections[member], std::move(tell)});
}

void TestRoom::Remove(const std::string& member)
{
    // A member who was thrown out also sends a leave when disconnecting, which finds nothing to
    // remove here.
    if (std::erase(m_members, member) == 0)
        return;
    const bool wasHost = m_host == member;
    // The longest-standing member follows. In an empty room the name becomes empty, which makes
    // the next to join the host.
    if (wasHost)
        NameHost(m_members.empty() ? std::string() : m_members.front());
    TellAll(
        [member, wasHost, host = m_host, isHostFirst = m_random() % 2 == 0](TestNetwork& other)
        {
            if (wasHost && isHostFirst) // Transports differ.
                other.HearOfHost(host);
            std::erase(other.m_players, member);
            other.RemovePlayer(member);
            if (wasHost && !isHostFirst)
                other.HearOfHost(host);
        });
}

void TestRoom::NameHost(const std::string& member)
{
    // Members count along in HearOfHost, so whoever is in the room has to be told of each change,
    // or their messages no longer count as the host's.
    ++m_hostChanges;
    m_host = member;
}

void TestRoom::Deliver(std::shared_ptr<const Message> message)
{
    const auto receive = [message](TestNetwork& network)
    {
        // The receiver may not have heard of the sender's join yet, or may already have heard that
        // they left.
        if (std::ranges::find(network.m_players, message->m_from) == network.m_players.end())
            return;
        network.m_receivedTag = message->m_tag;
        network.OnMessageReceived(message->m_from, message->m_fromHost, message->m_to.empty(), message->m_bytes);
    };
    if (message->m_to.empty())
        TellAll(receive, message->m_returns ? std::string() : message->m_from);
    else if (
        message->m_toConnection == m_connections[message->m_to] &&
        std::ranges::find(m_members, message->m_to) != m_members.end())
        Tell(message->m_to, receive);
}

void TestNetwork::Service()
{
    // Checked anew each time, since what happens may desync or disconnect this peer. Disconnect
    // empties the queue, which is why the arrival is moved out first. Arrivals for an earlier
    // connection are skipped.
    while (m_connected && !m_desynced && !m_arrivals.empty() && m_arrivals.front().m_time <= m_room.Now())
    {
        const Arrival arrival = std::move(m_arrivals.front());
        m_arrivals.pop_front();
        if (arrival.m_connection == m_connection)
            arrival.m_happen(*this);
    }
    if (m_desynced)
        Disconnect();
}

void TestNetwork::OnPlayerCheated(const std::string& playerId)
{
    m_cheats.insert(playerId);
    // The host has the cheater thrown out, for this connection only. Another member can act only
    // against the host, by taking over the role.
    if (IsMasterClient())
        m_room.ThrowOut(m_id, playerId, m_connections[playerId]);
    else if (playerId == m_host)
        m_room.MakeHost(m_id, m_id);
}

void TestNetwork::HearOfHost(const std::string& host)
{
    m_host = host;
    ++m_hostChanges;
    OnMasterClientSwitched();
}

void TestNetwork::Disconnect()
{
    if (!m_connected)
        return;
    // Goes out before the fields are cleared. The connection number stays, so the next Join gets a
    // new one and late arrivals for this stay are not mistaken for its own.
    m_room.Leave(m_id);
    m_connected = false;
    m_desynced = false;
    m_arrivals.clear();
    m_players.clear();
    m_host.clear();
    OnDisconnected();
}

} // namespace Rollback
