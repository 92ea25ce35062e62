#include "services/sockets/Origin.h"

#include <gtest/gtest.h>

using boost::asio::ip::make_address;
using Sockets::NetworkOf;
using Sockets::OriginOf;
using Sockets::Proxy;

TEST(OriginTest, CountsThoseTogetherWhoComeFromOnePlace)
{
    const Proxy proxy("10.0.0.1");
    struct Case
    {
        const char* m_client;
        const char* m_forwardedFor;
        const char* m_origin;
    };
    const Case cases[] = {
        {"192.0.2.1", "", "192.0.2.1"},
        {"::ffff:192.0.2.1", "", "192.0.2.1"},
        {"2001:db8:1:234:5:6:7:8", "", "2001:db8:1::/2"},
        {"192.0.2.1", "192.0.2.2", "192.0.2.1"}, // Anybody can say so.
        {"127.0.0.1", "192.0.2.2", "127.0.0.1"},
        {"10.0.0.1", "192.0.2.2", "192.0.2.2"},
        {"::ffff:10.0.0.1", "192.0.2.2, ::ffff:192.0.2.3", "192.0.2.3"},
        {"10.0.0.1", "192.0.2.2,2001:db8:1:234::7", "2001:db8:1::/2"},
        {"10.0.0.1", "", "10.0.0.1"},
        {"10.0.0.1", "192.0.2.2, unknown", "10.0.0.1"}};
    for (const Case& each : cases)
        EXPECT_EQ(OriginOf(make_address(each.m_client), proxy, each.m_forwardedFor), each.m_origin)
            << each.m_client << ' ' << each.m_forwardedFor;
    EXPECT_EQ(OriginOf(make_address("10.0.0.1"), {}, "192.0.2.2"), "10.0.0.1");
    EXPECT_EQ(NetworkOf("2001:db8:1::/2"), "2001:db8:1::");
    EXPECT_EQ(NetworkOf("192.0.2.1"), "192.0.2.1");
    EXPECT_THROW(Proxy("proxy"), std::invalid_argument);
}
