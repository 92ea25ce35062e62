#pragma once

#include "engine/async/Task.h"

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

struct HttpRequest
{
    std::string m_method = "GET";
    std::string m_url = {};
    std::vector<std::pair<std::string, std::string>> m_headers = {}; // In the order in which they are sent.
    std::string m_body = {};
    int m_timeoutSeconds = 0;            // 0: none.
    std::filesystem::path m_target = {}; // The file that gets the reply's body, in place of the reply.
    // The target has the beginning of this version, and gets the rest; or all anew, when the server has another one.
    std::string m_begunVersion = {};
    std::shared_ptr<std::atomic<float>> m_progress = {}; // Of the reply's body, from 0 to 1, where its length is known.
};

struct HttpReply
{
    static constexpr std::string_view TIMEOUT = "Request timeout";

    std::string m_error;   // Why the transfer failed, or empty. TIMEOUT when it took too long.
    long m_statusCode = 0; // 0 when the server said nothing.
    std::string m_contentType;
    std::string m_body;
    std::string m_version = {}; // What the server calls this state of the body, if it does.
};

// How the application reaches the web. Nothing that goes wrong on the way is raised: it stands in the reply. A send
// ends in a later frame.
class IHttpTransport
{
public:
    virtual ~IHttpTransport() = default;
    virtual Task<HttpReply> Send(HttpRequest request) = 0;

    // The current application's. Until another one is set it is the real one, which moves its transfers on once a
    // frame.
    static IHttpTransport& Current();
    static void SetCurrent(std::shared_ptr<IHttpTransport> transport);
};

} // namespace Engine
