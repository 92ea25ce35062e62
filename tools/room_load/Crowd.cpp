#include "tools/room_load/Crowd.h"

#include "services/rooms/client/Client.h"
#include "services/rooms/transport/TcpLink.h"

#include <algorithm>
#include <cstring>
#include <thread>

using namespace std::chrono_literals;

class Crowd::Player : public Rooms::Receiver
{
public:
    Player(Crowd& crowd, const std::string& address, int room, int number)
        : m_crowd(crowd),
          m_client(Rooms::OpenTcpLink, crowd.m_clock),
          m_room(std::to_string(room)),
          m_address(address)
    {
        m_client.AddReceiver(*this);
        m_client.SetUserId(std::to_string(number));
    }

    void Connect() { m_client.Connect({"load", "1", {{"", m_address}}}); }

    bool IsComplete() const
    {
        const Rooms::Room* room = m_client.CurrentRoom();
        return room && room->m_players.size() == PlayersPerRoom;
    }

    void SendInput()
    {
        std::array<std::byte, InputSize> input{};
        const Time now = m_crowd.m_clock.Monotonic();
        std::memcpy(input.data(), &now, sizeof(now));
        m_client.RaiseEvent(0, input);
    }

    void Service() { m_client.Service(); }

    Time m_nextInput{};

private:
    static constexpr std::size_t InputSize = 54; // The message of a shot.

    void OnConnectedToMaster() override { m_client.JoinOrCreateRoom(m_room, {.m_maxPlayers = PlayersPerRoom}); }

    void OnEvent(const Rooms::RoomEvent& event) override
    {
        Time sent{};
        std::memcpy(&sent, std::get<std::span<const std::byte>>(event.m_content).data(), sizeof(sent));
        m_crowd.m_delays.push_back(m_crowd.m_clock.Monotonic() - sent);
    }

    Crowd& m_crowd;
    Rooms::Client m_client;
    std::string m_room;
    std::string m_address;
};

Crowd::Crowd(const std::string& address, int firstRoom, int lastRoom)
{
    for (int room = firstRoom; room < lastRoom; ++room)
        for (int player = 0; player < PlayersPerRoom; ++player)
            m_players.push_back(std::make_unique<Player>(*this, address, room, player));
}

Crowd::~Crowd() = default;

void Crowd::Service()
{
    for (const auto& player : m_players)
        player->Service();
    std::this_thread::sleep_for(500us);
}

bool Crowd::Gather()
{
    const auto isComplete = [](const auto& player) { return player->IsComplete(); };
    const Time deadline = m_clock.Monotonic() + 20s;
    for (std::span<const std::unique_ptr<Player>> rest = m_players; !rest.empty();)
    {
        const auto next = rest.first(std::min(rest.size(), ConnectedTogether));
        rest = rest.subspan(next.size());
        for (const auto& player : next)
            player->Connect();
        while (!std::ranges::all_of(next, isComplete))
        {
            if (m_clock.Monotonic() >= deadline)
                return false;
            Service();
        }
    }
    return true;
}

void Crowd::Play(Time duration)
{
    m_delays.reserve(m_players.size() * PlayersPerRoom * std::size_t(duration / InputInterval + 1));

    // Everybody has a moment of its own: the server's work comes evenly, and no two inputs leave it together.
    const Time start = m_clock.Monotonic();
    for (std::size_t i = 0; i < m_players.size(); ++i)
        m_players[i]->m_nextInput = start + Time(InputInterval) * i / m_players.size();

    while (m_clock.Monotonic() < start + duration)
    {
        for (const auto& player : m_players)
            if (m_clock.Monotonic() >= player->m_nextInput)
            {
                player->SendInput();
                player->m_nextInput += InputInterval;
                m_expected += PlayersPerRoom - 1;
            }
        Service();
    }
    while (m_delays.size() < m_expected && m_clock.Monotonic() < start + duration + 2s)
        Service();
}
