/*
 * Sends HTTP requests with libcurl's multi interface. Send keeps a Transfer in its coroutine and
 * asks it through Until whether it has ended; the first question in a frame moves on the transfers
 * of the whole transport, the others just look up their result. A Transfer joins the shared
 * Transfers at the end of its constructor and leaves it in its destructor. Nothing here locks, so
 * the sends of one transport have to stay on one thread.
 */
#include "engine/http/CurlTransport.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"

#include <fstream>
#include <stdexcept>
#include <unordered_map>

#include <curl/curl.h>

namespace Engine
{

// All transfers of an application, which go on together.
class CurlTransport::Transfers
{
public:
    explicit Transfers(Waiting waiting) : m_waiting(waiting)
    {
        static const CURLcode s_global = curl_global_init(CURL_GLOBAL_DEFAULT);
        m_multi = curl_multi_init();
        if (s_global != CURLE_OK || !m_multi)
            throw std::runtime_error("The HTTP library doesn't start");
    }
    // Each Transfer shares ownership of this and removes its handle first, so no handle is left in
    // here by now.
    ~Transfers() { curl_multi_cleanup(m_multi); }
    Transfers(const Transfers&) = delete;
    Transfers& operator=(const Transfers&) = delete;

    void Add(CURL* transfer) { curl_multi_add_handle(m_multi, transfer); }
    void Remove(CURL* transfer)
    {
        curl_multi_remove_handle(m_multi, transfer);
        // A later transfer may get the same handle address, and would find this result as its own.
        m_ended.erase(transfer);
    }

    // Moves all on, at the first call in a frame. Gives the transfer's result once it has ended.
    const CURLcode* Poll(CURL* transfer)
    {
        // The exchange gives the frame of the last poll: in frame 7 the first caller gets 6 and
        // moves all on, the second gets 7 and doesn't.
        if (const int frame = Clock::Current().FrameCount(); std::exchange(m_polledFrame, frame) != frame)
            MoveOn();
        const auto ended = m_ended.find(transfer);
        return ended == m_ended.end() ? nullptr : &ended->second;
    }

private:
    void MoveOn()
    {
        int count = 0;
        curl_multi_perform(m_multi, &count);
        // Goes round until none is running or the wait fails; curl_multi_poll sleeps until
        // something happens, so this doesn't spin.
        while (m_waiting == Waiting::InTheNextFrame && count > 0 &&
               curl_multi_poll(m_multi, nullptr, 0, LongestPollMilliseconds, nullptr) == CURLM_OK)
            curl_multi_perform(m_multi, &count);
        while (const CURLMsg* message = curl_multi_info_read(m_multi, &count))
            m_ended[message->easy_handle] = message->data.result;
    }

    static constexpr int LongestPollMilliseconds = 1000;

    Waiting m_waiting;
    CURLM* m_multi;
    int m_polledFrame = -1;
    std::unordered_map<CURL*, CURLcode> m_ended;
};

class CurlTransport::Transfer
{
public:
    // The request has to stay where it is.
    Transfer(std::shared_ptr<Transfers> transfers, const HttpRequest& request)
        : m_transfers(std::move(transfers)),
          m_curl(curl_easy_init())
    {
        if (!m_curl)
            throw std::bad_alloc();
        SetAddress(request);
        SetContent(request);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_TIMEOUT, long(request.m_timeoutSeconds));
        Set(CURLOPT_LOW_SPEED_LIMIT, 1L); // One that stands still has ended.
        Set(CURLOPT_LOW_SPEED_TIME, 60L);
        // Needs m_begunSize, which SetContent has set, to choose between appending and emptying.
        SetTarget(request);
        m_progress = request.m_progress;
        m_transfers->Add(m_curl);
    }
    ~Transfer()
    {
        // Out of the multi handle before it is cleaned up itself, and the headers last, as the
        // handle refers to them.
        m_transfers->Remove(m_curl);
        curl_easy_cleanup(m_curl);
        curl_slist_free_all(m_headers);
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    bool HasEnded()
    {
        const CURLcode* result = m_transfers->Poll(m_curl);
        if (m_progress)
            TellProgress();
        if (!result)
            return false;
        if (*result != CURLE_OK)
            m_reply.m_error =
                *result == CURLE_OPERATION_TIMEDOUT ? std::string(HttpReply::TIMEOUT) : curl_easy_strerror(*result);
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &m_reply.m_statusCode);
        // A reply without a body doesn't come through WriteToTarget, so the old beginning is
        // dropped here.
        DropOtherVersion();
        const char* contentType = nullptr;
        curl_easy_getinfo(m_curl, CURLINFO_CONTENT_TYPE, &contentType);
        m_reply.m_contentType = contentType ? contentType : "";
        curl_header* version = nullptr;
        if (curl_easy_header(m_curl, "ETag", 0, CURLH_HEADER, -1, &version) == CURLHE_OK)
            m_reply.m_version = version->value;
        return true;
    }

    HttpReply m_reply;

private:
    template<class T>
    void Set(CURLoption option, T value)
    {
        // The function is variadic: T has to be just the type that the option reads, thus 1L and
        // not 1.
        curl_easy_setopt(m_curl, option, value);
    }

    void SetAddress(const HttpRequest& request)
    {
        std::string url = request.m_url;
        for (std::size_t blank; (blank = url.find(' ')) != std::string::npos;)
            url.replace(blank, 1, "%20");
        Set(CURLOPT_URL, url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        // Only what is fetched may have moved, and never to where others can read along.
        Set(CURLOPT_FOLLOWLOCATION, long(request.m_method == "GET"));
        Set(CURLOPT_REDIR_PROTOCOLS_STR, url.starts_with("https:") ? "https" : "http,https");
    }

    void SetContent(const HttpRequest& request)
    {
        if (request.m_method == "HEAD")
            Set(CURLOPT_NOBODY, 1L);
        else if (request.m_method != "GET")
        {
            // libcurl keeps just the pointer to the body, which is why the request has to stay.
            // The size is told because the body may hold null bytes.
            Set(CURLOPT_POSTFIELDS, request.m_body.data());
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.m_body.size()));
            Set(CURLOPT_CUSTOMREQUEST, request.m_method.c_str());
        }
        for (const auto& [name, value] : request.m_headers)
            m_headers = curl_slist_append(m_headers, (name + ": " + value).c_str());
        if (!request.m_begunVersion.empty())
        {
            // With 1000 bytes there, this asks for what comes from offset 1000 on. If-Range has
            // the server send the whole with status 200 if its version is another one.
            m_begunSize = curl_off_t(std::filesystem::file_size(request.m_target));
            m_headers = curl_slist_append(m_headers, ("Range: bytes=" + std::to_string(m_begunSize) + "-").c_str());
            m_headers = curl_slist_append(m_headers, ("If-Range: " + request.m_begunVersion).c_str());
        }
        m_headers = curl_slist_append(m_headers, "Expect:"); // Large bodies don't wait for a permission.
        Set(CURLOPT_HTTPHEADER, m_headers);
    }

    void SetTarget(const HttpRequest& request)
    {
        if (!request.m_target.empty())
        {
            m_target = request.m_target;
            m_file.rdbuf()->pubsetbuf(nullptr, 0); // So that a full disk ends the transfer.
            m_file.open(m_target, std::ios::binary | (m_begunSize > 0 ? std::ios::app : std::ios::trunc));
            Set(CURLOPT_WRITEDATA, this);
            Set(
                CURLOPT_WRITEFUNCTION,
                +[](char* bytes, std::size_t, std::size_t count, Transfer* transfer) {
                    // Taking fewer bytes than were offered makes libcurl end the transfer with an
                    // error.
                    return transfer->WriteToTarget({bytes, count}) ? count : 0;
                });
            return;
        }
        Set(CURLOPT_WRITEDATA, &m_reply.m_body);
        Set(
            CURLOPT_WRITEFUNCTION,
            +[](char* bytes, std::size_t, std::size_t count, std::string* body)
            {
                body->append(bytes, count);
                return count;
            });
    }

    // When the server sends all of it, not the rest. It may break off before the first byte.
    void DropOtherVersion()
    {
        long status = 0;
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
        if (m_begunSize == 0 || status == 0 || status == 206)
            return;
        // Makes this happen once, else the next piece would empty the file again. Progress then
        // counts without the old beginning too.
        m_begunSize = 0;
        m_file.close();
        m_file.open(m_target, std::ios::binary);
    }

    bool WriteToTarget(std::string_view bytes)
    {
        DropOtherVersion();
        return bool(m_file.write(bytes.data(), std::streamsize(bytes.size())));
    }

    void TellProgress()
    {
        curl_off_t length = 0;
        curl_off_t received = 0;
        curl_easy_getinfo(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        curl_easy_getinfo(m_curl, CURLINFO_SIZE_DOWNLOAD_T, &received);
        // The length is that of the rest: 600 bytes from before, 400 to come and 100 of them
        // received give 0.7. Without a known length the value stays as it is.
        if (length > 0)
            *m_progress = float(double(m_begunSize + received) / double(m_begunSize + length));
    }

    std::shared_ptr<Transfers> m_transfers;
    std::filesystem::path m_target;
    std::ofstream m_file;
    curl_off_t m_begunSize = 0; // What the target had before.
    std::shared_ptr<std::atomic<float>> m_progress;
    CURL* m_curl;
    curl_slist* m_headers = nullptr;
};

CurlTransport::CurlTransport(Waiting waiting) : m_transfers(std::make_shared<Transfers>(waiting)) {}

Task<HttpReply> CurlTransport::Send(HttpRequest request)
{
    // Request and transfer both live in the coroutine's frame, so the pointers that libcurl holds
    // stay good across the wait, and the transfer is taken out when the frame goes.
    Transfer transfer(m_transfers, request);
    co_await Until([&transfer] { return transfer.HasEnded(); });
    co_return std::move(transfer.m_reply);
}

} // namespace Engine
