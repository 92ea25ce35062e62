#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

// Connections from several addresses that do to a server on this machine what it has limits for: too many questions,
// rooms, properties and events, half messages, and silence. Whoever is thrown out comes back at once.
class Attack
{
public:
    explicit Attack(std::uint16_t port) : m_thread([this, port] { Run(port); }) {}
    ~Attack()
    {
        m_isOver = true;
        m_thread.join();
    }

private:
    void Run(std::uint16_t port);

    std::atomic<bool> m_isOver = false;
    std::thread m_thread;
};
