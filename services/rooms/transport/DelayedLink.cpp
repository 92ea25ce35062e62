/*
 * Wraps a link and holds messages back to act out a slow or lossy network, by a clock that the
 * caller supplies. Send puts messages into one Passage and Receive fills the other from the inner
 * link; each message leaves when its arrival time has come. No thread or timer helps, so what was
 * sent moves on only during a later Send or Receive, and the owner has to keep calling Receive.
 */
#include "services/rooms/transport/DelayedLink.h"

#include "engine/time/ClockSource.h"

#include <algorithm>
#include <deque>
#include <random>

namespace Rooms
{

namespace
{

using Time = std::chrono::nanoseconds;

// Messages on their way, one direction.
class Passage
{
public:
    void Enter(Bytes message, Time arrival)
    {
        // Keeps the order: after a message due at 120 ms, one due at 105 ms waits until 120 ms,
        // too. So Leave need only look at the front.
        m_lastArrival = std::max(m_lastArrival, arrival);
        m_messages.push_back({m_lastArrival, std::move(message)});
    }

    bool Leave(Bytes& message, Time now)
    {
        if (m_messages.empty() || m_messages.front().m_arrival > now)
            return false;
        message = std::move(m_messages.front().m_message);
        m_messages.pop_front();
        return true;
    }

    bool IsEmpty() const { return m_messages.empty(); }

private:
    struct Entry
    {
        Time m_arrival;
        Bytes m_message;
    };

    std::deque<Entry> m_messages;
    Time m_lastArrival{};
};

class DelayedLink : public Link
{
public:
    DelayedLink(
        std::unique_ptr<Link> link, const LinkConditions& conditions, const Engine::ClockSource& clock,
        std::uint32_t seed)
        : m_link(std::move(link)),
          m_conditions(conditions),
          m_clock(clock),
          m_random(seed)
    {
    }

    void Send(std::span<const std::byte> message) override
    {
        m_outgoing.Enter(Bytes(message.begin(), message.end()), Arrival());
        SendDue();
    }

    bool Receive(Bytes& message) override
    {
        // While the network is down, the state stays as it was, too.
        if (m_conditions.m_isDown)
            return false;
        SendDue();
        // The delay counts from this call, not from when the inner link got the message.
        while (m_link->Receive(message))
            m_incoming.Enter(std::move(message), Arrival());
        if (m_incoming.Leave(message, m_clock.Monotonic()))
            return true;
        // A closed link passes for open until its last delayed messages have been taken.
        m_state = m_link->State() == LinkState::Closed && !m_incoming.IsEmpty() ? LinkState::Open : m_link->State();
        return false;
    }

    LinkState State() const override { return m_state; }

private:
    void SendDue()
    {
        Bytes message;
        while (!m_conditions.m_isDown && m_outgoing.Leave(message, m_clock.Monotonic()))
            m_link->Send(message);
    }

    Time Arrival()
    {
        constexpr std::chrono::milliseconds Patience{200}; // Beyond the time that an answer takes.
        const std::int64_t jitter = Time(m_conditions.m_jitter).count();
        const Time arrival = m_clock.Monotonic() + m_conditions.m_delay +
                             Time(std::uniform_int_distribution<std::int64_t>(0, jitter)(m_random));
        const bool isLost = m_conditions.m_losses > 0 && int(m_random() % 100) < m_conditions.m_losses;
        // A loss only costs time: with a delay of 50 ms and no jitter, the message takes 50 + 100
        // + 200 = 350 ms.
        return isLost ? arrival + 2 * m_conditions.m_delay + Patience : arrival;
    }

    std::unique_ptr<Link> m_link;
    const LinkConditions& m_conditions;
    const Engine::ClockSource& m_clock;
    std::mt19937 m_random;
    Passage m_outgoing;
    Passage m_incoming;
    LinkState m_state = LinkState::Opening;
};

} // namespace

Connector WithConditions(
    Connector connector, const LinkConditions& conditions, const Engine::ClockSource& clock, std::uint32_t seed)
{
    // Each link gets a seed of its own, such as 7, then 8, so their delays differ but can be
    // repeated.
    return [connector = std::move(connector), &conditions, &clock, seed](const std::string& address) mutable
    { return std::make_unique<DelayedLink>(connector(address), conditions, clock, seed++); };
}

} // namespace Rooms
