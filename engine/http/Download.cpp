/*
 * Sends the same GET again until its content is whole in the file; each new try says which version
 * the file has the beginning of, so that the rest is enough.
 */
#include "engine/http/Download.h"

#include "engine/async/FrameLoop.h"

namespace Engine
{

namespace
{
constexpr int MAX_RETRIES = 4;
} // namespace

Task<std::string> Download(std::string url, std::filesystem::path file, std::shared_ptr<std::atomic<float>> progress)
{
    HttpRequest request;
    request.m_url = std::move(url);
    request.m_target = std::move(file);
    request.m_progress = std::move(progress);
    for (int retries = 0;; ++retries)
    {
        const HttpReply reply = co_await IHttpTransport::Current().Send(request);
        const bool isContent = reply.m_statusCode == 200 || reply.m_statusCode == 206;
        if (isContent && reply.m_error.empty())
            co_return "";
        // What never began won't begin a moment later.
        if (retries == MAX_RETRIES || (retries == 0 && !isContent))
            co_return reply.m_error.empty() ? "HTTP " + std::to_string(reply.m_statusCode) : reply.m_error;
        // A refusal leaves no beginning in the file, so the next try starts anew.
        if (reply.m_statusCode != 0) // Else the file is as it was.
            request.m_begunVersion = isContent ? reply.m_version : "";
        // Waits 1, 2, 4, then 8 seconds.
        co_await DelayRealtime(float(1 << retries));
    }
}

} // namespace Engine
