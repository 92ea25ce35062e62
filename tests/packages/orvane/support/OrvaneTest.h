#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/http/HttpTransport.h"
#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

#include <deque>
#include <map>

#include <gtest/gtest.h>

namespace OrvaneTesting
{

// Answers in place of the back-end, and keeps what it was sent.
class CannedTransport : public Engine::IHttpTransport
{
public:
    Engine::Task<Engine::HttpReply> Send(Engine::HttpRequest request) override;

    // The answers to a path's requests, in order; the last one stays until there is another. Before the first, "{}" is.
    void Answer(const std::string& path, std::string json) { Answer(path, {"", 200, "application/json", json}); }
    void Answer(const std::string& path, Engine::HttpReply reply);

    // The paths since the last call, with the arguments of each message: "/user/alias {"alias":"Ana"}".
    std::vector<std::string> TakeCalls() { return std::exchange(m_calls, {}); }

    std::vector<Engine::HttpRequest> m_requests;
    int m_delay = 2; // In frames, of the answers to what is sent from now on.

private:
    struct Answers
    {
        std::deque<Engine::HttpReply> m_waiting;
        Engine::HttpReply m_last{"", 200, "application/json", "{}"};
    };
    std::map<std::string, Answers> m_answers;
    std::vector<std::string> m_calls;
};

// A game with a back-end manager. Its time stands still but for what Wait adds.
class OrvaneTest : public testing::Test
{
protected:
    static constexpr const char* SERVER = "https://orvane.example";

    OrvaneTest();

    // Starts the services of a version list, and the user service before them.
    void Start(std::vector<Orvane::ServiceVersion> services = {});
    // Makes a user with that id and the session "s1" the current one.
    void SignIn(std::int64_t id = 42);

    template<class T>
    T& Service()
    {
        return *m_manager.GetService<T>();
    }

    template<class T>
    T Await(const Engine::Task<T>& task)
    {
        while (!task.IsComplete())
            m_application.Step();
        if constexpr (std::is_void_v<T>)
            task.Result();
        else
            return std::move(task.Result());
    }
    void Step(int frames = 5);
    void Wait(std::chrono::milliseconds time);

    std::shared_ptr<Engine::VirtualClockSource> m_time = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_time}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    CannedTransport& m_server = SetTransport();
    Orvane::ConnectionConfig& m_config;
    Orvane::OrvaneManager& m_manager;

private:
    static CannedTransport& SetTransport();
};

} // namespace OrvaneTesting
