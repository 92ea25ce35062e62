#include "tools/room_load/Guessing.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/client/Client.h"
#include "services/rooms/protocol/Codes.h"
#include "services/rooms/transport/TcpLink.h"

#include <algorithm>
#include <memory>
#include <random>
#include <set>
#include <stdexcept>
#include <thread>
#include <vector>

using namespace std::chrono_literals;

namespace
{

using Time = std::chrono::nanoseconds;

constexpr const char* Near = "127.0.0.1"; // The guesser's address.
constexpr const char* Far = "[::1]";

// Connects whenever it isn't connected.
class Visitor : public Rooms::Receiver
{
public:
    Visitor(const std::string& host, const std::string& port)
        : m_client(Rooms::OpenTcpLink, m_clock),
          m_address(host + ':' + port)
    {
        m_client.AddReceiver(*this);
        m_client.SetUserId(std::to_string(m_random()));
    }

    std::string Room() const { return m_client.CurrentRoom() ? m_client.CurrentRoom()->m_name : std::string(); }

protected:
    // Whether it may ask for a room again.
    bool Service()
    {
        m_client.Service();
        if (!m_client.IsConnected())
            m_client.Connect({"load", "1", {{"", m_address}}});
        return m_client.IsConnected() && !m_client.CurrentRoom() && m_clock.Monotonic() >= m_next;
    }

    void Pause(Time time) { m_next = m_clock.Monotonic() + time; }

    std::string MakeCode()
    {
        std::string code = "EU";
        while (code.size() < Rooms::CodeLength)
            code += Rooms::CodeCharacters[m_random() % Rooms::CodeCharacters.size()];
        return code;
    }

    static Rooms::RoomOptions Hidden() { return {.m_isVisible = false}; }

    Engine::SystemClockSource m_clock;
    std::mt19937 m_random{std::random_device()()};
    Rooms::Client m_client;

private:
    std::string m_address;
    Time m_next{};
};

class Friend : public Visitor
{
public:
    // With somebody's code, or to open a room.
    Friend(const std::string& host, const std::string& port, std::string code = {})
        : Visitor(host, port),
          m_code(std::move(code))
    {
    }

    void Act()
    {
        if (!Service())
            return;
        Pause(200ms);
        if (m_code.empty())
            m_client.CreateRoom(MakeCode(), Hidden());
        else
            m_client.JoinRoom(m_code);
    }

private:
    std::string m_code;
};

struct Meeting
{
    // Whether they have met, or have no more time.
    void Act(Time now, const std::string& port)
    {
        if (m_host)
            m_host->Act();
        if (now < m_begin || m_hasMet)
            return;
        if (!m_host)
            m_host = std::make_unique<Friend>(m_hostsAddress, port);
        if (!m_guest && !m_host->Room().empty())
            m_guest = std::make_unique<Friend>(m_guestsAddress, port, m_host->Room());
        if (m_guest && now < m_begin + 5s)
            m_guest->Act();
        m_hasMet = m_guest && !m_guest->Room().empty();
    }

    Guessing::Meetings& m_kind;
    const char* m_hostsAddress;
    const char* m_guestsAddress;
    Time m_begin{};
    std::unique_ptr<Friend> m_host{};
    std::unique_ptr<Friend> m_guest{};
    bool m_hasMet = false;
};

class Guesser : public Visitor
{
public:
    Guesser(const std::string& port, bool comesAnew) : Visitor(Near, port), m_comesAnew(comesAnew) {}

    void Act()
    {
        if (!Room().empty())
            m_client.LeaveRoom();
        if (!Service())
            return;
        Pause(120ms); // More new connections in a second wouldn't get in.
        const bool isKnown = !m_known.empty();
        m_code = isKnown ? std::exchange(m_known, {}) : MakeCode();
        ++m_guesses;
        if (isKnown || m_random() % 3 == 0)
            m_client.JoinRoom(m_code);
        else if (m_random() % 2 == 0)
            m_client.JoinOrCreateRoom(m_code, Hidden());
        else
            m_client.CreateRoom(m_code, Hidden());
    }

    std::size_t m_guesses = 0;
    std::set<std::string> m_entered;

private:
    void OnJoinedRoom() override { m_entered.insert(Room()); }
    void OnLeftRoom() override { End(); }
    void OnJoinRoomFailed(Rooms::ReturnCode, std::string_view) override { End(); }
    void OnCreateRoomFailed(Rooms::ReturnCode code, std::string_view) override
    {
        if (code == Rooms::ReturnCode::RoomAlreadyExists)
            m_known = m_code;
        End();
    }

    void End()
    {
        if (m_comesAnew)
            m_client.Disconnect(Rooms::DisconnectCause::DisconnectByClientLogic);
    }

    bool m_comesAnew;
    std::string m_code;
    std::string m_known; // A room has it.
};

} // namespace

Guessing Guessing::Run(const std::string& port, std::chrono::seconds duration, bool comesAnew)
{
    constexpr int Connections = 210; // With those of the players there, as many as one address may have.

    Guessing result;
    std::vector<Meeting> meetings;
    const auto plan = [&](int count, Meetings& kind, const char* hostsAddress, const char* guestsAddress)
    {
        kind.m_expected = count;
        for (int i = 0; i < count; ++i)
            meetings.push_back({kind, hostsAddress, guestsAddress, (duration - 10s) * i / count + 5s});
    };
    plan(80, result.m_elsewhere, Far, Far);
    plan(20, result.m_guests, Far, Near);
    plan(10, result.m_neighbours, Near, Near);

    std::set<std::string> rooms;
    Engine::SystemClockSource clock;
    const auto act = [&](Time now)
    {
        for (Meeting& meeting : meetings)
            meeting.Act(now, port);
        std::this_thread::sleep_for(1ms);
    };
    for (Meeting& meeting : meetings)
        if (meeting.m_hostsAddress == Far)
            meeting.m_host = std::make_unique<Friend>(Far, port);
    const auto hasRoom = [](const Meeting& meeting) { return !meeting.m_host || !meeting.m_host->Room().empty(); };
    for (const Time end = clock.Monotonic() + 20s; !std::ranges::all_of(meetings, hasRoom);)
    {
        if (clock.Monotonic() >= end)
            throw std::runtime_error("The friends did not get their rooms");
        act({});
    }
    for (const Meeting& meeting : meetings)
        if (meeting.m_host)
            rooms.insert(meeting.m_host->Room());

    const Time start = clock.Monotonic();
    std::jthread guessing(
        [&]
        {
            std::vector<std::unique_ptr<Guesser>> guessers;
            for (int i = 0; i < Connections; ++i)
                guessers.push_back(std::make_unique<Guesser>(port, comesAnew));
            while (clock.Monotonic() < start + duration)
            {
                for (const auto& guesser : guessers)
                    guesser->Act();
                std::this_thread::sleep_for(1ms);
            }
            std::set<std::string> found;
            for (const auto& guesser : guessers)
            {
                result.m_guesses += guesser->m_guesses;
                std::ranges::set_intersection(guesser->m_entered, rooms, std::inserter(found, found.end()));
            }
            result.m_roomsFound = found.size();
        });
    while (clock.Monotonic() < start + duration)
        act(clock.Monotonic() - start);
    guessing.join();
    for (const Meeting& meeting : meetings)
        meeting.m_kind.m_missed += !meeting.m_hasMet;
    return result;
}
