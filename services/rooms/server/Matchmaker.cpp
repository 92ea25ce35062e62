#include "services/rooms/server/Matchmaker.h"

#include "services/rooms/protocol/Codec.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace Rooms
{

namespace
{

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
    constexpr auto LongestSilence = std::chrono::seconds(3);
    if (!hosted.m_room.IsActive(hosted.m_room.m_masterClientId))
        return true;
    return std::max(hosted.m_masterClientAt, hosted.m_hostToldAt) + LongestSilence <= now;
}

bool IsAvoided(const Address& maker, Time now)
{
    constexpr int Patience = 4; // One more than a person easily has addresses: two at home, and a phone's.
    const auto count = [&](bool stayed) { return std::ranges::count(std::views::values(maker.m_guests), stayed); };
    return maker.m_guestsCountUntil > now && count(false) >= count(true) + Patience;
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
        IsAvoided(hosted.m_address, now))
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
    if (IsHostQuiet(hosted, now))
        Unlist(hosted);
}

std::optional<Properties> Matchmaker::Describe(const HostedRoom& hosted) const
{
    Properties listed = ListedProperties(hosted.m_room);
    if (DescribeListing(hosted.m_application, listed).size() > m_listingSize)
        return std::nullopt;
    return listed;
}

// Each address complains of few others, or three that work together could go from room to room and keep them all from
// being found.
void Matchmaker::NoteLeaving(Address& maker, const Seat& leaving, Time now)
{
    constexpr auto ShortestStay = std::chrono::seconds(20); // Players wait for 15 for a match to begin.
    constexpr auto Memory = std::chrono::minutes(10);
    constexpr std::size_t Many = 100;

    const auto isGuest = [&maker](const Seat& seat)
    { return seat.m_connection && seat.m_ledHereAt && &seat.m_connection->m_address != &maker; };
    if (!isGuest(leaving))
        return;
    if (*leaving.m_ledHereAt + ShortestStay > now)
    {
        Allowance& complaints = leaving.m_connection->m_address.m_complaints;
        if (complaints.TimeUntil(1, now) > Time::zero())
            return;
        complaints.Take(1, now);
    }
    if (maker.m_guestsCountUntil <= now || maker.m_guests.size() >= Many)
        maker.m_guests.clear();
    maker.m_guestsCountUntil = now + Memory;
    for (const auto& [hasMembers, room] : maker.m_rooms)
        for (const auto& [actorNumber, seat] : room->m_seats)
            if (const bool stayed = isGuest(seat) && *seat.m_ledHereAt + ShortestStay <= now;
                stayed || &seat == &leaving)
                maker.m_guests[seat.m_connection->m_address.m_name] = stayed;
    if (IsAvoided(maker, now))
        for (const auto& [hasMembers, room] : maker.m_rooms)
            Unlist(*room);
}

bool Matchmaker::HasForgotten(const Address& address, Time now)
{
    return address.m_guestsCountUntil <= now &&
           address.m_complaints.TimeUntil(Address::MostComplaints, now) == Time::zero();
}

} // namespace Rooms
