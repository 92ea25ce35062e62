#pragma once

#include "services/rooms/server/Members.h"
#include "services/sockets/Budgets.h"

#include <vector>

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
    // Called before the seat's player leaves.
    void NoteLeaving(const HostedRoom& hosted, Seat& leaving, Time now);
    // The same for one whom the host throws out. Hosts who make way for somebody who knows more of the match throw out
    // all others, too; but these come back and stay, and then it doesn't count.
    void NoteKick(const HostedRoom& hosted, Seat& leaving, Time now);
    // Whether guests don't stay with hosts from there.
    bool IsAvoided(const Address& host, Time now) const;
    // Forgets guests who don't count any more.
    void Forget(Time now);

    // The listed properties, for developers who ask for all rooms. None when they are too long.
    std::optional<Properties> Describe(const HostedRoom& hosted) const;

private:
    // Somebody could be there first with rooms in which no match ever begins, or become host elsewhere and throw all
    // others out, and keep strangers apart. Guests from elsewhere tell: some leave at once anyway, but hardly twice as
    // many as stay. All who come from one network are one guest, or somebody who has many lines could tell lies about
    // everybody.
    struct Guest
    {
        std::string m_network;
        bool m_hasStayed;
    };
    struct Host
    {
        std::vector<Guest> m_guests{}; // The latest last.
        Time m_guestsCountUntil{};
    };

    void NoteGuest(const HostedRoom& hosted, Seat& guest, bool hasStayed, Time now);
    void Note(const std::string& host, const std::string& guest, bool hasStayed, Time now);

    const std::size_t m_listingSize;
    std::map<std::pair<std::string, std::uint64_t>, HostedRoom*> m_openRooms; // By listing and age.
    std::map<std::string, Host, std::less<>> m_hosts;                         // By line, and by network.
    Sockets::Budgets m_complaints{{0.005, 3}}; // How often guests may leave at once, and count.
};

} // namespace Rooms
