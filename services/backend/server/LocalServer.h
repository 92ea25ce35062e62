#pragma once

#include "services/backend/server/HttpServer.h"

#include <thread>

namespace Backend
{

// A back-end of a program's own, on a free port and a thread that ends with it:
//
//     Backend::LocalServer server({.m_folder = folder});
//     const Orvane::Deployment& deployment = server.Deployment(); // Its address, and what signs requests to it.
class LocalServer
{
public:
    explicit LocalServer(
        ServerSettings settings,
        std::shared_ptr<const Engine::ClockSource> clock = std::make_shared<Engine::SystemClockSource>())
        : m_server(std::move(settings), "127.0.0.1", 0, std::move(clock))
    {
    }
    ~LocalServer()
    {
        m_server.Stop();
        m_thread.join();
    }
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    const Orvane::Deployment& Deployment() const { return m_server.Deployment(); }

private:
    HttpServer m_server;
    std::thread m_thread{[this] { m_server.Run(); }};
};

} // namespace Backend
