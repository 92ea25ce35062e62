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

// How long somebody would have to ask for nothing to have something left again. Whose place owes least comes first, or
// many accounts there could push ahead of a player elsewhere who has asked for a little too much.
struct Debt
{
    Sockets::Budgets::Time m_ofOrigin{};
    Sockets::Budgets::Time m_own{};

    auto operator<=>(const Debt&) const = default;
    explicit operator bool() const { return *this != Debt(); }
};

// Counts whose requests take how much of the server's time. Everybody has a little of their own, which is several times
// what players need, and all who come from one place have what thousands of players need. Any thread may use it.
class TimeBudget
{
public:
    using Time = Sockets::Budgets::Time;
    static Time Now() { return Sockets::Budgets::Now(); }

    // Takes so much, or gives it back when it's less than nothing. Who keeps to their own owes nothing.
    Debt Charge(const Payer& payer, Time cost, Time now)
    {
        const double seconds = std::chrono::duration<double>(cost).count();
        const Time own = payer.m_user.empty() ? m_ofStrangers.Charge(payer.m_origin, seconds, now)
                                              : m_ofUsers.Charge(payer.m_user, seconds, now);
        return {m_ofOrigins.Charge(payer.m_origin, seconds, now), own};
    }

    // However many accounts are there already.
    bool MayMakeUser(const Payer& payer, Time now) { return m_newUsers.Take(payer.m_origin, 1, now); }

private:
    Sockets::Budgets m_ofUsers{Limits::TimeOfUser};
    Sockets::Budgets m_ofStrangers{Limits::TimeOfStrangers};
    Sockets::Budgets m_ofOrigins{Limits::TimeOfOrigin};
    Sockets::Budgets m_newUsers{Limits::NewUsersOfOrigin};
};

} // namespace Backend
