#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Realtime
{

// A group of clients on the relay. Ids are plain ASCII without colons.
struct Room
{
    std::string m_roomID;
    std::string m_clientID; // This client's own.
    std::string m_hostID;
    std::vector<std::string> m_clients; // All, as they came.

    bool IsHost() const { return m_clientID == m_hostID; }
};

// What happens in the rooms of a relay client. The room is as it is afterwards.
class IRoomEventHandler
{
public:
    virtual ~IRoomEventHandler() = default;

    virtual void OnJoinedRoom(const Room& room) = 0;
    virtual void OnLeftRoom(const Room& room) = 0;
    virtual void OnClientJoined(const Room& room, const std::string& clientID) = 0;
    virtual void OnClientLeft(const Room& room, const std::string& clientID) = 0;
    virtual void OnHostChanged(const Room& room) = 0;
    virtual void OnMessageReceived(
        const Room& room, const std::string& from, bool isBroadcast, std::span<const std::uint8_t> message) = 0;
};

} // namespace Realtime
