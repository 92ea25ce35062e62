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
    explicit TestBackEnd(const Engine::ClockSource& time) : m_clock(time)
    {
        Database(m_folder / "backend.sqlite").Execute("UPDATE users SET standing = 1 WHERE id = ?", m_staff.m_user);
    }
    ~TestBackEnd() { std::filesystem::remove_all(m_folder); }
    TestBackEnd(const TestBackEnd&) = delete;
    TestBackEnd& operator=(const TestBackEnd&) = delete;

    const Orvane::Deployment& Deployment() const { return m_server.Deployment(); }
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
            return Engine::DateTime::Parse("2026-06-15T10:00:00Z")->AddTicks(Monotonic().count() / 100);
        }
        Engine::DateTime LocalNow() const override { return UtcNow(); }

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
            Engine::HttpReply reply{std::string(Engine::HttpReply::TIMEOUT), 0, "", ""};
            if (!m_backEnd.m_losesRequest(path))
            {
                const auto given = m_backEnd.m_answers.find(path);
                std::string answer =
                    given != m_backEnd.m_answers.end()
                        ? given->second
                        : m_backEnd.m_server.Answer({path, nonce, hash, request.m_body, m_backEnd.m_language});
                m_backEnd.m_changesAnswer(path, answer);
                if (!m_backEnd.m_losesReply(path))
                    reply = {"", 200, "application/json", std::move(answer)};
            }
            co_await Engine::NextFrame();
            if (m_backEnd.m_delay > 0)
                co_await Engine::DelayRealtime(m_backEnd.m_delay);
            co_return reply;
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

    const std::filesystem::path m_folder = MakeFolder();
    Clock m_clock;
    Server m_server{{.m_folder = m_folder, .m_address = "http://back-end.test"}, m_clock};
    Peer m_staff = Peer::SignedIn(m_server);
};

} // namespace Backend
