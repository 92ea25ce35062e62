#include "services/sockets/Origin.h"

#include <algorithm>
#include <stdexcept>

namespace Sockets
{

using boost::asio::ip::address;
using boost::asio::ip::address_v6;

namespace
{

constexpr char LineMark = '/';

// Sockets for both see a client's IPv4 address as one of IPv6.
address Plain(const address& any)
{
    const bool isMapped = any.is_v6() && any.to_v6().is_v4_mapped();
    return isMapped ? make_address_v4(boost::asio::ip::v4_mapped, any.to_v6()) : any;
}

std::string NameOf(const address& client)
{
    if (client.is_v4())
        return client.to_string();
    constexpr std::size_t SizeOfNetwork = 6; // In bytes. The next one is the line's.
    address_v6::bytes_type bytes = client.to_v6().to_bytes();
    const int line = bytes[SizeOfNetwork];
    std::fill(bytes.begin() + SizeOfNetwork, bytes.end(), std::uint8_t(0));
    return address_v6(bytes).to_string() + LineMark + std::to_string(line);
}

} // namespace

Proxy::Proxy(const std::string& address)
{
    boost::system::error_code error;
    m_address = Plain(boost::asio::ip::make_address(address, error));
    if (error)
        throw std::invalid_argument("The proxy needs an IP address, which " + address + " is not");
}

bool Proxy::Is(const address& client) const
{
    return m_address == Plain(client);
}

std::string OriginOf(const address& client, const Proxy& proxy, std::string_view lastForwardedFor)
{
    if (!proxy.Is(client))
        return NameOf(Plain(client));
    boost::system::error_code error;
    const std::string_view last = lastForwardedFor.substr(lastForwardedFor.find_last_of(" ,") + 1);
    const address named = boost::asio::ip::make_address(std::string(last), error);
    return NameOf(Plain(error ? client : named)); // Programs on the proxy's machine have nobody to name them.
}

std::string_view NetworkOf(std::string_view origin)
{
    return origin.substr(0, origin.find(LineMark));
}

} // namespace Sockets
