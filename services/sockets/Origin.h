#pragma once

#include <optional>
#include <string>
#include <string_view>

#include <boost/asio/ip/address.hpp>

namespace Sockets
{

// The one in front of a server, which names its clients in the header X-Forwarded-For. Nobody else's word on that
// counts.
class Proxy
{
public:
    Proxy() = default; // There is none.
    // Something that is no address is an error.
    explicit Proxy(const std::string& address);

    bool Is(const boost::asio::ip::address& client) const;

private:
    std::optional<boost::asio::ip::address> m_address;
};

// Where a client comes from. Those who come from one place pay together for all that they ask of a server: accounts and
// connections cost nothing, nor do the IPv6 addresses that each line has. Most homes have 256 networks of them, which
// share the first 56 bits. With fewer bits, mobile networks would count as one place: each phone there has a network.
// The name of such a line is "NETWORK/LINE", such as "2001:db8:1::/2" for the addresses from 2001:db8:1:200:: on.
//
// A proxy adds its word behind whatever a client has written there itself, so it is the last of the last header.
std::string
OriginOf(const boost::asio::ip::address& client, const Proxy& proxy = {}, std::string_view lastForwardedFor = {});

// Anybody can have a network with the first 48 bits of IPv6 to themselves, which is 256 lines. An IPv4 address is a
// network of its own.
std::string_view NetworkOf(std::string_view origin);

// So many of a network's lines may take all that one may have, at a time.
constexpr int BusyLines = 2;

} // namespace Sockets
