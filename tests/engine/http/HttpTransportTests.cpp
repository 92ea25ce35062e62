/*
 * Sends real requests to AnswerServer, which is handed the raw text of its replies, and checks
 * what arrives in the HttpReply or in a target file. Send gives each request an Application of its
 * own and steps it until the task is complete; one test builds a CurlTransport itself to control
 * the frame in which the reply comes. Failures are expected as text in m_error.
 */
#include "engine/application/Application.h"
#include "engine/http/CurlTransport.h"
#include "tests/support/AnswerServer.h"

#include <fstream>

#include <gtest/gtest.h>

using namespace Engine;
using Tests::AnswerServer;

namespace
{

// Steps the application by hand, since nothing else drives the task here. The sleep of one
// millisecond keeps the loop from spinning, and the loop has no limit of its own, so an unanswered
// request ends by its m_timeoutSeconds.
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
    AnswerServer server(
        {"HTTP/1.1 404 Not Found\r\nContent-Type: text/plain\r\nContent-Length: 4\r\n\r\nGone"}, "{\"a\":1}");
    const HttpReply reply = Send(
        {.m_method = "POST", .m_url = server.Url() + "/a b", .m_headers = {{"nonce", "ab"}}, .m_body = "{\"a\":1}"});
    // An error status is still a reply: m_error stays empty and the 404 is told by m_statusCode
    // alone.
    EXPECT_EQ(reply.m_error, "");
    EXPECT_EQ(reply.m_statusCode, 404);
    EXPECT_EQ(reply.m_contentType, "text/plain");
    EXPECT_EQ(reply.m_body, "Gone");
    EXPECT_TRUE(server.Requests()[0].starts_with("POST /a%20b HTTP/1.1\r\n")) << server.Requests()[0];
    EXPECT_NE(server.Requests()[0].find("\r\nnonce: ab\r\n"), std::string::npos) << server.Requests()[0];
}

TEST(HttpTransport, CanHaveEachReplyInTheNextFrame)
{
    AnswerServer server({"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nGood"});
    Application application;
    application.Do(
        [&]
        {
            CurlTransport transport(CurlTransport::Waiting::InTheNextFrame);
            const Task<HttpReply> send = transport.Send({.m_url = server.Url()});
            // A single step without any sleep has to be enough in this mode.
            application.Step();
            ASSERT_TRUE(send.IsComplete());
            EXPECT_EQ(send.Result().m_body, "Good");
        });
}

TEST(HttpTransport, TellsWhyNothingCame)
{
    AnswerServer silent({""});
    const HttpReply late = Send({.m_url = silent.Url(), .m_timeoutSeconds = 1});
    EXPECT_EQ(late.m_error, HttpReply::TIMEOUT);
    EXPECT_EQ(late.m_statusCode, 0);
    // Curl itself can read files, so the transport has to refuse the scheme.
    EXPECT_NE(Send({.m_url = "file:///etc/hostname"}).m_error, "");
}

TEST(HttpTransport, ReceivesIntoAFile)
{
    const std::filesystem::path file = testing::TempDir() + "riro_http_target";
    AnswerServer server({"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nGood"});
    const HttpReply reply = Send({.m_url = server.Url(), .m_target = file});
    // With a target the body goes to the file and m_body stays empty; joining both texts checks
    // them at once.
    EXPECT_EQ(reply.m_error + reply.m_body, "");
    std::string content;
    std::ifstream(file) >> content;
    EXPECT_EQ(content, "Good");

    AnswerServer other({"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nGood"});
    // The target lies beneath a regular file, so it cannot be opened.
    EXPECT_NE(Send({.m_url = other.Url(), .m_target = file / "nowhere"}).m_error, "");
    std::filesystem::remove(file);
}

TEST(HttpTransport, KeepsNothingOfAnotherVersion)
{
    const std::filesystem::path file = testing::TempDir() + "riro_http_begun";
    std::ofstream(file) << "Half";
    AnswerServer server({"HTTP/1.1 200 OK\r\nETag: \"v2\"\r\nContent-Length: 8\r\n\r\n"}); // Breaks off there.
    // The file on disk belongs to v1 while the server answers with v2. The four old bytes must go
    // even though none of the eight promised ones arrive, or halves of two versions would be
    // mixed.
    const HttpReply reply = Send({.m_url = server.Url(), .m_target = file, .m_begunVersion = "\"v1\""});
    EXPECT_EQ(reply.m_version, "\"v2\"");
    EXPECT_EQ(std::filesystem::file_size(file), 0U);
    std::filesystem::remove(file);
}
