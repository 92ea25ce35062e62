#include "services/backend/server/Limits.h"
#include "services/backend/server/LocalServer.h"
#include "tools/servers/SignedRequest.h"

#include <cstdlib>
#include <ctime>
#include <random>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>
#include <gtest/gtest.h>
#include <unistd.h>

using boost::asio::ip::tcp;

namespace
{

// Knows nobody, but has to think for long.
std::optional<std::string> AskSlowly(std::string_view, const Engine::JsonDictionary&)
{
    for (const std::clock_t begin = std::clock(); std::clock() - begin < CLOCKS_PER_SEC * 3 / 10;)
        ;
    return std::nullopt;
}

class HttpServerTest : public testing::Test
{
protected:
    ~HttpServerTest() override { std::filesystem::remove_all(m_folder); }

    tcp::socket Connect(const std::string& home = "127.0.0.1")
    {
        tcp::socket socket(m_context, tcp::v4());
        if (home != "127.0.0.1")
            socket.bind({boost::asio::ip::make_address(home), 0});
        const std::string& address = m_server.Deployment().m_serverURL;
        const auto port = std::uint16_t(std::stoi(address.substr(address.rfind(':') + 1)));
        socket.connect({boost::asio::ip::address_v4::loopback(), port});
        return socket;
    }

    // Everything that comes back until the server closes the connection.
    static std::string Exchange(tcp::socket& socket, const std::string& sent)
    {
        boost::system::error_code ignored;
        boost::asio::write(socket, boost::asio::buffer(sent), ignored);
        socket.shutdown(tcp::socket::shutdown_send, ignored);
        std::string received;
        boost::asio::read(socket, boost::asio::dynamic_buffer(received), ignored);
        return received;
    }
    std::string Exchange(const std::string& sent)
    {
        tcp::socket socket = Connect();
        return Exchange(socket, sent);
    }

    // As from behind a proxy.
    std::string Message(const std::string& origin, const std::string& path, const std::string& arguments) const
    {
        const Tools::SignedRequest request(m_server.Deployment(), arguments, "");
        return "POST " + path + " HTTP/1.0\r\nx-forwarded-for: 192.0.2.1\r\nx-forwarded-for: " + origin +
               "\r\nnonce: " + request.m_nonce + "\r\nrhash: " + request.m_hash +
               "\r\ncontent-length: " + std::to_string(request.m_body.size()) + "\r\n\r\n" + request.m_body;
    }
    std::string Post(const std::string& origin, const std::string& path, const std::string& arguments)
    {
        return Exchange(Message(origin, path, arguments));
    }

    void PlayFirstSession()
    {
        const std::string command =
            "python3 tests/services/backend/first_session.py " + m_folder.string() + "/deployment.json";
        EXPECT_EQ(std::system(command.c_str()), 0);
    }

    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("backend" + std::to_string(getpid()));
    Backend::LocalServer m_server{{.m_folder = m_folder, .m_askProvider = AskSlowly}};
    boost::asio::io_context m_context;
};

} // namespace

TEST_F(HttpServerTest, ServesAPlayerWhileStrangersMisbehave)
{
    std::vector<tcp::socket> slow;
    for (std::size_t i = 0; i < Backend::Limits::Connections + 400; ++i)
        boost::asio::write(slow.emplace_back(Connect()), boost::asio::buffer("POST /time HTTP/1.1\r\ncontent-le", 30));

    // The newest connections are served, and the first had to make way.
    EXPECT_TRUE(Exchange("GET / HTTP/1.1\r\n\r\n").starts_with("HTTP/1.1 200 "));
    char byte = 0;
    boost::system::error_code error;
    slow.front().non_blocking(true);
    slow.front().read_some(boost::asio::buffer(&byte, 1), error);
    EXPECT_TRUE(error && error != boost::asio::error::would_block);

    // Whoever has sent much of a request, and never the end, has to leave when there are too many of them.
    std::vector<tcp::socket> large;
    for (int i = 0; i < 400; ++i)
        boost::asio::write(
            large.emplace_back(Connect()),
            boost::asio::buffer("POST /time HTTP/1.1\r\ncontent-length: 250000\r\n\r\n" + std::string(240'000, ' ')),
            error);
    const auto isOpen = [&](tcp::socket& socket)
    {
        socket.non_blocking(true);
        socket.read_some(boost::asio::buffer(&byte, 1), error);
        return error == boost::asio::error::would_block;
    };
    EXPECT_TRUE(Exchange("GET /time HTTP/1.1\r\n\r\n").starts_with("HTTP/1.1 405 "));
    for (int i = 0; i < 1000 && std::ranges::count_if(large, isOpen) > 279; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_LE(std::ranges::count_if(large, isOpen), 279);
    EXPECT_GE(std::ranges::count_if(large, isOpen), 200);

    const std::uint32_t seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const std::string begins[] = {
        "", "POST /time HTTP/1.1\r\n", "POST /user/alias HTTP/1.1\r\ncontent-length: 100\r\n\r\n",
        "POST /time HTTP/1.1\r\ntransfer-encoding: chunked\r\n\r\nFFFFFFFFFFFFFFFF\r\n"};
    for (int i = 0; i < 200; ++i)
    {
        std::string bytes = begins[i % std::size(begins)];
        std::generate_n(std::back_inserter(bytes), random() % 3000, [&random] { return char(random()); });
        Exchange(bytes);
    }

    // Complete, but nothing that the server would take.
    const std::pair<std::string, std::string> refused[] = {
        {"POST /time HTTP/1.1\r\ncontent-length: 99999999\r\n\r\n" + std::string(500'000, ' '), "HTTP/1.1 413 "},
        {"POST /time HTTP/1.1\r\nnonce: " + std::string(9000, 'a') + "\r\n\r\n", "HTTP/1.1 413 "},
        {"POST /time\r\n\r\n", "HTTP/1.1 400 "}};
    for (const auto& [request, answer] : refused)
        EXPECT_TRUE(Exchange(request).starts_with(answer)) << answer;
    EXPECT_TRUE(Exchange("POST /time HTTP/1.0\r\n\r\n")
                    .ends_with(R"({"error":{"code":1000,"message":"The message has no envelope"}})"));

    PlayFirstSession();
}

// The game has several connections, and so have all who share an address of their mobile operator.
TEST_F(HttpServerTest, LetsPhonesFinishWhileConnectionsThatWaitTakeAllPlaces)
{
    std::vector<tcp::socket> all;
    const auto begin = [&](const std::string& home, int count)
    {
        for (int i = 0; i < count; ++i)
            boost::asio::write(all.emplace_back(Connect(home)), boost::asio::buffer("GET / HTTP/1.0\r\n", 16));
    };
    const auto fill = [&](int network, std::size_t count)
    {
        for (std::size_t i = 0; i < count; i += 4)
            begin(Engine::Format("127.{0}.{1}.{2}", network, i / 1000, i / 4 % 250), 4);
    };
    const std::string mobile = "127.0.0.6";
    begin(mobile, 40);
    fill(1, Backend::Limits::Connections - 52);
    const std::size_t first = all.size();
    begin("127.0.0.7", 6);
    begin(mobile, 6);
    fill(2, 300);
    for (std::size_t i = first; i < first + 12; ++i)
        EXPECT_TRUE(Exchange(all[i], "\r\n").starts_with("HTTP/1.0 200 ")) << i - first;
}

TEST_F(HttpServerTest, HearsAllWhoComeWhileItIsBusy)
{
    std::vector<tcp::socket> all;
    for (const char* address : {"192.0.2.1", "192.0.2.2", "192.0.2.3", "192.0.2.4"})
        boost::asio::write(
            all.emplace_back(Connect()),
            boost::asio::buffer(Message(address, "/user/login/login", R"({"login":{"type":"facebook"}})")));
    while (all.size() < Backend::Limits::Connections + 200)
        boost::asio::write(
            all.emplace_back(Connect()),
            boost::asio::buffer(Engine::Format(
                "GET / HTTP/1.0\r\nx-forwarded-for: 10.0.{0}.{1}\r\n\r\n", all.size() / 250, all.size() % 250)));
    EXPECT_EQ(
        std::ranges::count_if(
            all, [](tcp::socket& socket) { return Exchange(socket, "").starts_with("HTTP/1.0 200 "); }),
        all.size());
}

TEST_F(HttpServerTest, MakesNoEndOfUsersForOnePlace)
{
    const auto signUp = [this](const std::string& address)
    { return Post(address, "/user/login/create", R"({"login":{"type":"guid"}})"); };
    int made = 0;
    while (made < 10'000 && signUp("2001:db8:0:" + std::to_string(made % 100) + "::1").starts_with("HTTP/1.0 200 "))
        ++made;
    EXPECT_GE(made, int(Backend::Limits::NewUsersOfOrigin.m_burst));
    EXPECT_LT(made, 10'000);
    EXPECT_TRUE(signUp("2001:db8:0:100::1").starts_with("HTTP/1.0 200 "));
}

TEST_F(HttpServerTest, LetsThoseWaitWhoseLineHasAskedForMuch)
{
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(
            Post("192.0.2.6", "/user/login/login", R"({"login":{"type":"facebook"}})").ends_with(R"(this player"}})"));
    tcp::socket waiting = Connect();
    boost::asio::write(
        waiting, boost::asio::buffer(std::string("GET / HTTP/1.0\r\nx-forwarded-for: 192.0.2.6\r\n\r\n")));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_TRUE(Exchange("GET / HTTP/1.0\r\nx-forwarded-for: 192.0.2.7\r\n\r\n").starts_with("HTTP/1.0 200 "));
    EXPECT_EQ(waiting.available(), 0);

    std::string reply;
    boost::system::error_code ignored;
    boost::asio::read(waiting, boost::asio::dynamic_buffer(reply), ignored);
    EXPECT_TRUE(reply.starts_with("HTTP/1.0 200 "));
}

// The program kills the server while all play on, and some do their worst, and looks what the next one knows.
TEST(KilledServerTest, KeepsWhatItAcknowledgedAndAllSessions)
{
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("backend_load");
    EXPECT_EQ(std::system((program + " 40 2 0 --attack calls").c_str()), 0);
}
