#pragma once

#include "engine/async/Task.h"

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
};

struct HttpReply
{
    static constexpr std::string_view TIMEOUT = "Request timeout";

    std::string m_error;   // Why the transfer failed, or empty. TIMEOUT when it took too long.
    long m_statusCode = 0; // 0 when the server said nothing.
    std::string m_contentType;
    std::string m_body;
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
