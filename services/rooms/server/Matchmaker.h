#pragma once

#include "services/rooms/server/Members.h"

namespace Rooms
{

// The rooms in which players who look for a match can find one.
class Matchmaker
{
public:
    // No random join finds a room whose listing has more bytes.
    explicit Matchmaker(std::size_t listingSize) : m_listingSize(listingSize) {}

    // The oldest room that fits, so that rooms fill up. A user who is in the first few already gets a new room.
    HostedRoom* Find(const Connection& connection, const JoinRoom& request) const;

    // Does nothing for a room into which no player can be led now.
    void List(HostedRoom& hosted, Time now);
    void Unlist(HostedRoom& hosted);
    // A room whose host hasn't said a word for some time is off the list.
    void HearHost(HostedRoom& hosted, Time now);
    void Update(HostedRoom& hosted, Time now);

    // The listed properties, for developers who ask for all rooms. None when they are too long.
    std::optional<Properties> Describe(const HostedRoom& hosted) const;

    // Called before the seat's player leaves. Somebody could be there first with rooms in which no match ever begins,
    // and keep all strangers apart. Guests from elsewhere tell: some leave at once anyway, but not many more than stay.
    void NoteLeaving(Address& maker, const Seat& leaving, Time now);
    // Whether no guest and no complaint of the address counts any more.
    static bool HasForgotten(const Address& address, Time now);

private:
    const std::size_t m_listingSize;
    std::map<std::pair<std::string, std::uint64_t>, HostedRoom*> m_openRooms; // By listing and age.
};

} // namespace Rooms
