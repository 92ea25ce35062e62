#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

// Connections from several addresses that do to a server on this machine what it has limits for: too many questions,
// rooms, properties and events, half messages, and silence. Whoever is thrown out comes back at once.
class Attack
{
public:
    enum class Kind
    {
        Everything,
        RandomJoins, // Into rooms that others opened or that have yet to be made, and out again, within all limits.
        Hoard        // Twenty addresses have rooms with all the memory that there is for any.
    };

    Attack(std::uint16_t port, Kind kind) : m_kind(kind), m_thread([this, port] { Run(port); }) {}
    ~Attack()
    {
        m_isOver = true;
        m_thread.join();
    }

private:
    void Run(std::uint16_t port);

    Kind m_kind;
    std::atomic<bool> m_isOver = false;
    std::thread m_thread;
};
