#pragma once

#include "engine/time/Allowance.h"
#include "services/sockets/Mutex.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace Backend
{

// Divides the time of the server's cores, so that whoever asks for too much waits, and nobody else does.
//
// Everybody has a little of their own, which is several times what players need. Who has used that up waits in one line
// with all others who have, for what the rest leave over. Any thread may use it.
class TimeBudget
{
public:
    using Time = std::chrono::nanoseconds;

    explicit TimeBudget(std::size_t cores) : m_cores(double(cores)) {}

    // A user, or the address of those who haven't said who they are.
    struct Payer
    {
        std::string m_name;
        bool m_isUser;
    };

    // How long a request has to wait, which will take so much time.
    Time Reserve(const Payer& payer, Time cost, Time now);

    // What it took in the end beyond that, or less than nothing; and how long it was held up by others.
    void Settle(const Payer& payer, Time difference, Time heldUp, Time now);

    // Forgets those who have all of their own again.
    void Tidy(Time now);

private:
    struct Account
    {
        Engine::Allowance m_own;
        Time m_lastSeen;
    };
    Account& AccountOf(const Payer& payer, Time now) __attribute__((requires_capability(m_mutex)));
    void LookAtLoad(Time now) __attribute__((requires_capability(m_mutex)));

    const double m_cores;
    Sockets::Mutex m_mutex;
    std::unordered_map<std::string, Account> m_accounts __attribute__((guarded_by(m_mutex)));

    // The line's pace, in cores. It follows from what the others took lately, and is slower where anybody is held up:
    // the machine may have other work, or one of the threads more than the rest.
    double m_pace __attribute__((guarded_by(m_mutex))) = 0.2;
    Time m_lineEnd __attribute__((guarded_by(m_mutex))){};

    Time m_windowBegin __attribute__((guarded_by(m_mutex))){};
    Time m_taken __attribute__((guarded_by(m_mutex))){};
    Time m_heldUp __attribute__((guarded_by(m_mutex))){};
    int m_settled __attribute__((guarded_by(m_mutex))) = 0;
    double m_load __attribute__((guarded_by(m_mutex))) = 0; // In cores.
};

} // namespace Backend
