#pragma once

#include "services/backend/server/Ids.h"
#include "services/backend/server/Limits.h"
#include "services/sockets/Budgets.h"

namespace Backend
{

// Who pays for a request: where it comes from, and its user, unless it doesn't say who that is.
struct Payer
{
    std::string m_origin;
    std::string m_user{};
};

// Counts whose requests take how much of the server's time. Everybody has a little of their own, which is several times
// what players need, and all who come from one place have what thousands of players need. Any thread may use it.
class TimeBudget
{
public:
    using Time = Sockets::Budgets::Time;
    static Time Now() { return Sockets::Budgets::Now(); }

    explicit TimeBudget(std::size_t cores)
        : m_timeOfOrigin{Limits::TimeOfOrigin.m_rate * double(cores), Limits::TimeOfOrigin.m_burst}
    {
    }

    // Takes so much, or gives it back when it's less than nothing. Returns how much the payer has taken too much, with
    // all who come from there: otherwise many accounts could push ahead of a player elsewhere. Who keeps to their own
    // owes nothing.
    Time Charge(const Payer& payer, Time cost, Time now)
    {
        const auto charge = [&](Sockets::Budgets& budgets, const std::string& name, const Sockets::Income& income)
        {
            const std::chrono::duration<double> wait =
                budgets.Charge(name, std::chrono::duration<double>(cost).count(), now);
            return std::chrono::duration_cast<Time>(wait * income.m_rate);
        };
        return charge(m_ofOrigins, payer.m_origin, m_timeOfOrigin) +
               (payer.m_user.empty() ? charge(m_ofStrangers, payer.m_origin, Limits::TimeOfStrangers)
                                     : charge(m_ofUsers, payer.m_user, Limits::TimeOfUser));
    }

    // How long a request will take: at least so long, and as long as its user's last one on that path. A small question
    // may have a large answer.
    Time Expect(const Payer& payer, std::string_view path, Time least)
    {
        const Sockets::Lock lock(m_mutex);
        const auto found = m_longRequests.find(KeyOf(payer, path));
        return found == m_longRequests.end() ? least : std::max(least, found->second);
    }
    // Corrects what was charged for it.
    void Settle(const Payer& payer, std::string_view path, Time expected, Time spent, Time now)
    {
        constexpr Time Long = std::chrono::milliseconds(1);
        constexpr std::size_t Most = 10'000;

        Charge(payer, spent - expected, now);
        const Sockets::Lock lock(m_mutex);
        if (m_longRequests.size() >= Most) // Each user may begin anew, once.
            m_longRequests.clear();
        if (spent > Long && !payer.m_user.empty())
            m_longRequests[KeyOf(payer, path)] = spent;
        else if (expected > Long)
            m_longRequests.erase(KeyOf(payer, path));
    }

    // However many accounts are there already.
    bool MayMakeUser(const Payer& payer, Time now) { return m_newUsers.Take(payer.m_origin, 1, now); }

private:
    // Clients choose the path: with a plain hash, one could find a path that counts as another user's.
    static std::string KeyOf(const Payer& payer, std::string_view path)
    {
        return Digest(payer.m_user + std::string(path));
    }

    const Sockets::Income m_timeOfOrigin;
    Sockets::Budgets m_ofUsers{Limits::TimeOfUser};
    Sockets::Budgets m_ofStrangers{Limits::TimeOfStrangers};
    Sockets::Budgets m_ofOrigins{m_timeOfOrigin};
    Sockets::Budgets m_newUsers{Limits::NewUsersOfOrigin};
    Sockets::Mutex m_mutex;
    std::unordered_map<std::string, Time> m_longRequests __attribute__((guarded_by(m_mutex))); // By user and path.
};

} // namespace Backend
