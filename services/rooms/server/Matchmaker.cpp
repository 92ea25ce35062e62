#include "services/rooms/server/Matchmaker.h"

#include "services/rooms/protocol/Codec.h"
#include "services/sockets/Origin.h"

#include <algorithm>
#include <utility>

namespace Rooms
{

namespace
{

constexpr auto ShortestStay = std::chrono::seconds(20); // Players wait for 15 for a match to begin.

// A random join finds only rooms whose listing equals its own.
std::string DescribeListing(const std::string& application, const Properties& listed)
{
    Bytes listing;
    Encoder encoder(listing);
    encoder.Write(application);
    encoder.Write(listed);
    return {reinterpret_cast<const char*>(listing.data()), listing.size()};
}

Properties ListedProperties(const RoomOptions& room)
{
    Properties listed;
    for (const std::string& name : room.m_listedProperties)
        if (const auto found = room.m_properties.find(name); found != room.m_properties.end())
            listed.insert(*found);
    return listed;
}

// Newcomers would wait there for the host's greeting in vain. A new host has a while for the first word. Once all have
// left, their old match waits for them alone.
bool IsHostQuiet(const HostedRoom& hosted, Time now)
{
    constexpr auto LongestPause = std::chrono::seconds(3);
    if (!hosted.m_room.IsActive(hosted.m_room.m_masterClientId))
        return true;
    return hosted.m_hostToldAt + LongestPause <= now;
}

// Where the host comes from. Rooms without one are their maker's.
const Address& HostOf(const HostedRoom& hosted)
{
    const auto host = hosted.m_seats.find(hosted.m_room.m_masterClientId);
    const bool isThere = host != hosted.m_seats.end() && host->second.m_connection;
    return isThere ? host->second.m_connection->m_address : hosted.m_address;
}

} // namespace

HostedRoom* Matchmaker::Find(const Connection& connection, const JoinRoom& request) const
{
    constexpr int MostTries = 8;

    const std::string listing = DescribeListing(connection.m_application, request.m_expected);
    int tries = 0;
    for (auto open = m_openRooms.lower_bound({listing, 0});
         tries < MostTries && open != m_openRooms.end() && open->first.first == listing; ++open)
    {
        HostedRoom& hosted = *open->second;
        if (std::ranges::count(request.m_avoided, hosted.m_room.m_name) > 0)
            continue;
        if (!hosted.m_room.FindUser(connection.m_userId))
            return &hosted;
        ++tries;
    }
    return nullptr;
}

void Matchmaker::List(HostedRoom& hosted, Time now)
{
    const Room& room = hosted.m_room;
    if (!room.m_isOpen || !room.m_isVisible || room.m_players.size() >= room.m_maxPlayers || IsHostQuiet(hosted, now) ||
        IsAvoided(HostOf(hosted), now))
        return;
    std::string listing = DescribeListing(hosted.m_application, ListedProperties(room));
    if (listing.size() > m_listingSize)
        return;
    hosted.m_listing = std::move(listing);
    m_openRooms.emplace(std::pair(hosted.m_listing, hosted.m_number), &hosted);
}

void Matchmaker::Unlist(HostedRoom& hosted)
{
    if (!hosted.m_listing.empty())
        m_openRooms.erase({std::exchange(hosted.m_listing, {}), hosted.m_number});
}

void Matchmaker::HearHost(HostedRoom& hosted, Time now)
{
    const bool wasQuiet = IsHostQuiet(hosted, now);
    hosted.m_hostToldAt = now;
    if (wasQuiet)
        List(hosted, now);
}

void Matchmaker::Update(HostedRoom& hosted, Time now)
{
    for (auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_ledHereAt && *seat.m_ledHereAt + ShortestStay <= now)
            NoteGuest(hosted, seat, true, now);
    if (!hosted.m_listing.empty() && (IsHostQuiet(hosted, now) || IsAvoided(HostOf(hosted), now)))
        Unlist(hosted);
}

void Matchmaker::NoteLeaving(const HostedRoom& hosted, Seat& leaving, Time now)
{
    if (hosted.m_room.m_isVisible && WantsOtherHost(hosted, leaving, now)) // Their host's game stood still.
        NoteGuest(hosted, leaving, false, now);
    else if (leaving.m_ledHereAt)
        NoteGuest(hosted, leaving, *leaving.m_ledHereAt + ShortestStay <= now, now);
}

void Matchmaker::NoteKick(const HostedRoom& hosted, Seat& leaving, Time now)
{
    if (!hosted.m_room.m_isVisible) // Friends settle it among themselves.
        return;
    NoteGuest(hosted, leaving, false, now);
    leaving.m_thrownOutBy = std::exchange(leaving.m_mayForgive, false) ? HostOf(hosted).m_name : std::string();
}

void Matchmaker::Forget(Time now)
{
    std::erase_if(m_hosts, [now](const auto& entry) { return entry.second.m_guestsCountUntil <= now; });
}

std::optional<Properties> Matchmaker::Describe(const HostedRoom& hosted) const
{
    Properties listed = ListedProperties(hosted.m_room);
    if (DescribeListing(hosted.m_application, listed).size() > m_listingSize)
        return std::nullopt;
    return listed;
}

void Matchmaker::NoteGuest(const HostedRoom& hosted, Seat& seat, bool hasStayed, Time now)
{
    constexpr auto UsualPause = std::chrono::milliseconds(700);

    seat.m_ledHereAt.reset();
    if (!hasStayed && seat.m_connection->m_lastHeard + UsualPause <= now)
        return; // Their phone was put aside, or has no network: no host could have kept them.
    const std::string& guest = seat.m_connection->m_address.m_name;
    Note(HostOf(hosted).m_name, guest, hasStayed, now);
    if (hasStayed && !seat.m_thrownOutBy.empty())
        Note(std::exchange(seat.m_thrownOutBy, {}), guest, true, now);
}

// Each network complains of few others, or three that work together could go from room to room and keep them all from
// being found.
void Matchmaker::Note(const std::string& host, const std::string& guest, bool hasStayed, Time now)
{
    constexpr auto Memory = std::chrono::minutes(10);
    constexpr std::size_t Many = 100;

    const std::string_view network = Sockets::NetworkOf(guest);
    if (network == Sockets::NetworkOf(host) || !(hasStayed || m_complaints.Take(guest, 1, now)))
        return;
    for (const std::string_view name : {std::string_view(host), Sockets::NetworkOf(host)})
    {
        auto& [guests, countUntil] = m_hosts[std::string(name)];
        std::erase_if(guests, [network](const Guest& known) { return known.m_network == network; });
        if (guests.size() >= Many)
            guests.erase(guests.begin());
        guests.push_back({std::string(network), hasStayed});
        countUntil = now + Memory;
    }
}

// A whole network is avoided when as many guests leave as two of its lines may have: there may be others on them.
bool Matchmaker::IsAvoided(const Address& host, Time now) const
{
    constexpr int Patience = 4; // One more than a person easily has addresses: two at home, and a phone's.
    const auto hasBadName = [&](std::string_view name, int patience)
    {
        const auto found = m_hosts.find(name);
        if (found == m_hosts.end() || found->second.m_guestsCountUntil <= now)
            return false;
        const std::vector<Guest>& guests = found->second.m_guests;
        const std::ptrdiff_t stayed = std::ranges::count(guests, true, &Guest::m_hasStayed);
        return std::ssize(guests) - stayed >= 2 * stayed + patience;
    };
    return hasBadName(host.m_name, Patience) ||
           hasBadName(Sockets::NetworkOf(host.m_name), Sockets::BusyLines * Patience);
}

} // namespace Rooms
