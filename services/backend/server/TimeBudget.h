#pragma once

#include "engine/time/Allowance.h"
#include "services/sockets/Mutex.h"

#include <string>
#include <unordered_map>

namespace Backend
{

// Counts whose requests take how much of the server's time. Everybody has a little of their own, which is several times
// what players need. Any thread may use it.
class TimeBudget
{
public:
    using Time = std::chrono::nanoseconds;
    static Time Now() { return std::chrono::steady_clock::now().time_since_epoch(); }

    // A user, or the address of those who haven't said who they are.
    struct Payer
    {
        std::string m_name;
        bool m_isUser;
    };

    // Takes so much, or gives it back when it's less than nothing. Returns how long the payer would have to ask for
    // nothing to have something left again: not at all, for those who keep to their own.
    Time Charge(const Payer& payer, Time cost, Time now);

    // Forgets those who have asked for nothing for long.
    void Tidy(Time now);

private:
    struct Account
    {
        Engine::Allowance m_own;
        Time m_lastSeen;
    };
    Sockets::Mutex m_mutex;
    std::unordered_map<std::string, Account> m_accounts __attribute__((guarded_by(m_mutex)));
};

} // namespace Backend
