#pragma once

#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/http/HttpTransport.h"
#include "services/backend/storage/Database.h"
#include "tests/services/backend/Peer.h"

#include <filesystem>
#include <functional>

#include <unistd.h>

namespace Backend
{

// A back-end within the test, whose clock is none that a device has:
//
//     TestBackEnd backEnd(*clock);
//     RiroGame game({..., .m_backEnd = backEnd.Deployment()}, ...);
//     backEnd.Serve(game.Application());
//
// Answers come a frame later, so that a test does the same every time.
class TestBackEnd
{
public:
    // Its time passes as that of the source, whatever is set there.
    explicit TestBackEnd(const Engine::ClockSource& time, std::filesystem::path content = "content")
        : m_content(std::move(content)),
          m_clock(time)
    {
        Database(DataFile()).Execute("UPDATE users SET standing = 1 WHERE id = ?", m_staff.m_user);
    }
    ~TestBackEnd() { std::filesystem::remove_all(m_folder); }
    TestBackEnd(const TestBackEnd&) = delete;
    TestBackEnd& operator=(const TestBackEnd&) = delete;

    const Orvane::Deployment& Deployment() const { return m_server->Deployment(); }
    Engine::DateTime Now() const { return m_clock.UtcNow(); }

    // The device, in place of the web.
    void Serve(Engine::Application& device)
    {
        device.Do([this] { Engine::IHttpTransport::SetCurrent(std::make_shared<Line>(*this)); });
    }

    void SendGift(std::int64_t user, int coins)
    {
        m_staff.SignIn();
        const Engine::JsonDictionary reply = m_staff.Post(
            "/inbox/v1.1/send_message/user",
            Engine::Format(
                R"({{"type": 1, "user_id": {0}, "expiry_mins": 60000, "content": {{"type": 1, "Currency Quantity": {1}}}}})",
                user, coins));
        if (Peer::ErrorOf(reply) != 0)
            throw std::runtime_error("The gift can't be sent");
    }

    // As when a disk has failed: the server goes on with what it had when the copy was made.
    void CopyData()
    {
        std::filesystem::remove(CopyFile());
        Database(DataFile()).Execute("VACUUM INTO ?", CopyFile().string());
    }
    void RestoreCopy()
    {
        m_server.reset();
        for (const char* ending : {"", "-wal", "-shm"})
            std::filesystem::remove(DataFile() += ending);
        std::filesystem::copy(CopyFile(), DataFile());
        m_server.emplace(m_settings, m_clock);
    }
    // What its clock showed as the source's time began.
    void BeginAt(Engine::DateTime utc) { m_clock.m_begin = utc; }
    // By how many seconds its clock is wrong.
    void SetClockError(std::int64_t seconds) { m_clock.m_error = seconds; }
    // As its program does all the time.
    void Tidy()
    {
        while (m_server->Tidy())
            ;
    }

    // What becomes of a request on its way, in this order.
    struct Way
    {
        bool m_losesRequest = false;
        bool m_repeatsRequest = false; // The answer to the second one counts.
        bool m_losesAnswer = false;
        bool m_fails = false; // Something between the device and the server says so, in place of the answer.
        float m_seconds = 0;  // By which it takes longer, unless the device gives up before.
    };
    std::function<Way(std::string_view path)> m_findWay = [](auto) { return Way(); };

    // Decides by the path whether a request gets lost, and whether the answer does.
    std::function<bool(std::string_view)> m_losesRequest = [](auto) { return false; };
    std::function<bool(std::string_view)> m_losesReply = [](auto) { return false; };
    std::function<void(std::string_view path, std::string& answer)> m_changesAnswer = [](auto, auto&) {};
    std::map<std::string, std::string, std::less<>> m_answers; // In place of the server's own, by path.
    float m_delay = 0;                                         // Seconds that an answer takes longer.
    std::string m_language;                                    // Of the last device that asked, as its request said.

private:
    class Clock : public Engine::ClockSource
    {
    public:
        explicit Clock(const Engine::ClockSource& time) : m_time(time) {}
        std::chrono::nanoseconds Monotonic() const override { return m_time.Monotonic(); }
        Engine::DateTime UtcNow() const override
        {
            return m_begin.AddTicks(Monotonic().count() / 100 + m_error * Engine::DateTime::TicksPerSecond);
        }
        Engine::DateTime LocalNow() const override { return UtcNow(); }

        Engine::DateTime m_begin = *Engine::DateTime::Parse("2026-06-15T10:00:00Z");
        std::int64_t m_error = 0; // In seconds.

    private:
        const Engine::ClockSource& m_time;
    };

    class Line : public Engine::IHttpTransport
    {
    public:
        explicit Line(TestBackEnd& backEnd) : m_backEnd(backEnd) {}

        Engine::Task<Engine::HttpReply> Send(Engine::HttpRequest request) override
        {
            const std::string path = request.m_url.substr(m_backEnd.Deployment().m_serverURL.size());
            const auto header = [&request](std::string_view name)
            {
                const auto found = std::ranges::find(request.m_headers, name, [](auto& each) { return each.first; });
                return found == request.m_headers.end() ? std::string() : found->second;
            };
            const std::string nonce = header("nonce");
            const std::string hash = header("rhash");
            m_backEnd.m_language = header("Accept-Language");
            const Way way = m_backEnd.m_findWay(path);
            const Engine::HttpReply lost{std::string(Engine::HttpReply::TIMEOUT), 0, "", ""};
            Engine::HttpReply reply = lost;
            if (!way.m_losesRequest && !m_backEnd.m_losesRequest(path))
            {
                const Request received{path, nonce, hash, request.m_body, m_backEnd.m_language};
                if (way.m_repeatsRequest)
                    m_backEnd.m_server->Answer(received);
                const auto given = m_backEnd.m_answers.find(path);
                std::string answer =
                    given != m_backEnd.m_answers.end() ? given->second : m_backEnd.m_server->Answer(received);
                m_backEnd.m_changesAnswer(path, answer);
                if (!way.m_losesAnswer && !m_backEnd.m_losesReply(path))
                    reply = {"", 200, "application/json", std::move(answer)};
            }
            if (way.m_fails)
                reply = {"", 502, "text/html", "<h1>Bad gateway</h1>"};
            co_await Engine::NextFrame();
            const float patience = float(request.m_timeoutSeconds);
            const bool givesUp = patience > 0 && way.m_seconds > patience;
            if (const float delay = std::max(m_backEnd.m_delay, givesUp ? patience : way.m_seconds); delay > 0)
                co_await Engine::DelayRealtime(delay);
            co_return givesUp ? lost : reply;
        }

    private:
        TestBackEnd& m_backEnd;
    };

    static std::filesystem::path MakeFolder()
    {
        std::string folder = std::filesystem::temp_directory_path() / "test_back_end_XXXXXX";
        if (!mkdtemp(folder.data()))
            throw std::runtime_error("There is no room for a back-end");
        return folder;
    }

    std::filesystem::path DataFile() const { return m_folder / "backend.sqlite"; }
    std::filesystem::path CopyFile() const { return m_folder / "copy.sqlite"; }

    const std::filesystem::path m_folder = MakeFolder();
    const std::filesystem::path m_content;
    const ServerSettings m_settings{.m_folder = m_folder, .m_content = m_content, .m_address = "http://back-end.test"};
    Clock m_clock;
    std::optional<Server> m_server{std::in_place, m_settings, m_clock};
    Peer m_staff = Peer::SignedIn(*m_server);
};

} // namespace Backend
