#include "engine/application/Application.h"
#include "engine/http/HttpTransport.h"

#include <fstream>
#include <thread>

#include <boost/asio.hpp>
#include <gtest/gtest.h>

using namespace Engine;
using boost::asio::ip::tcp;

namespace
{

// Takes one connection, reads a request up to the end that is expected, and says one thing.
class OneAnswerServer
{
public:
    OneAnswerServer(std::string requestEnd, std::string answer)
        : m_thread(
              [this, requestEnd = std::move(requestEnd), answer = std::move(answer)]
              {
                  boost::system::error_code error;
                  tcp::socket socket(m_context);
                  m_acceptor.accept(socket, error);
                  boost::asio::read_until(socket, boost::asio::dynamic_buffer(m_request), requestEnd, error);
                  boost::asio::write(socket, boost::asio::buffer(answer), error);
                  if (answer.empty())
                      socket.read_some(boost::asio::buffer(m_request), error); // Until the client gives up.
              })
    {
    }
    ~OneAnswerServer() { Request(); }

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(m_acceptor.local_endpoint().port()); }
    const std::string& Request()
    {
        if (m_thread.joinable())
            m_thread.join();
        return m_request;
    }

private:
    boost::asio::io_context m_context;
    tcp::acceptor m_acceptor{m_context, {boost::asio::ip::make_address("127.0.0.1"), 0}};
    std::string m_request;
    std::thread m_thread;
};

HttpReply Send(HttpRequest request)
{
    Application application;
    return application.Do(
        [&]
        {
            const Task<HttpReply> send = IHttpTransport::Current().Send(std::move(request));
            while (!send.IsComplete())
            {
                application.Step();
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            return send.Result();
        });
}

} // namespace

TEST(HttpTransport, SendsAndReceives)
{
    OneAnswerServer server(
        "{\"a\":1}", "HTTP/1.1 404 Not Found\r\nContent-Type: text/plain\r\nContent-Length: 4\r\n\r\nGone");
    const HttpReply reply = Send(
        {.m_method = "POST", .m_url = server.Url() + "/a b", .m_headers = {{"nonce", "ab"}}, .m_body = "{\"a\":1}"});
    EXPECT_EQ(reply.m_error, "");
    EXPECT_EQ(reply.m_statusCode, 404);
    EXPECT_EQ(reply.m_contentType, "text/plain");
    EXPECT_EQ(reply.m_body, "Gone");
    EXPECT_TRUE(server.Request().starts_with("POST /a%20b HTTP/1.1\r\n")) << server.Request();
    EXPECT_NE(server.Request().find("\r\nnonce: ab\r\n"), std::string::npos) << server.Request();
}

TEST(HttpTransport, TellsWhyNothingCame)
{
    OneAnswerServer silent("\r\n\r\n", "");
    const HttpReply late = Send({.m_url = silent.Url(), .m_timeoutSeconds = 1});
    EXPECT_EQ(late.m_error, HttpReply::TIMEOUT);
    EXPECT_EQ(late.m_statusCode, 0);
    EXPECT_NE(Send({.m_url = "file:///etc/hostname"}).m_error, "");
}

TEST(HttpTransport, ReceivesIntoAFile)
{
    const std::filesystem::path file = testing::TempDir() + "riro_http_target";
    OneAnswerServer server("\r\n\r\n", "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nGood");
    const HttpReply reply = Send({.m_url = server.Url(), .m_target = file});
    EXPECT_EQ(reply.m_error + reply.m_body, "");
    std::string content;
    std::ifstream(file) >> content;
    EXPECT_EQ(content, "Good");

    OneAnswerServer other("\r\n\r\n", "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nGood");
    EXPECT_NE(Send({.m_url = other.Url(), .m_target = file / "nowhere"}).m_error, "");
    std::filesystem::remove(file);
}
