#pragma once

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

    // However many accounts are there already.
    bool MayMakeUser(const Payer& payer, Time now) { return m_newUsers.Take(payer.m_origin, 1, now); }

private:
    const Sockets::Income m_timeOfOrigin;
    Sockets::Budgets m_ofUsers{Limits::TimeOfUser};
    Sockets::Budgets m_ofStrangers{Limits::TimeOfStrangers};
    Sockets::Budgets m_ofOrigins{m_timeOfOrigin};
    Sockets::Budgets m_newUsers{Limits::NewUsersOfOrigin};
};

} // namespace Backend
