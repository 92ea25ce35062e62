#pragma once

#include "services/backend/server/Limits.h"

namespace Backend
{

// Counts who makes the server keep how many bytes: a user, and all who come from one place. Whoever has used up theirs
// can still change what is there, so that one player there who wants to fill the disk takes no saved game from others.
// Nor do they keep others from playing: the place has a reserve, and each user a little of that, mostly for what is
// vital.
class SpaceBudget
{
public:
    using Time = Sockets::Budgets::Time;

    // Some requests have no user, which is 0, or no place, which is empty: that one pays nothing then. False when there
    // is no space left; less is always fine.
    bool Take(std::int64_t user, std::string_view origin, std::int64_t growth, bool isVital, Time now)
    {
        const std::string userName = user != 0 ? std::to_string(user) : "";
        const auto isOver = [&](Sockets::Budgets& budgets, std::string_view payer)
        { return growth > 0 && !payer.empty() && budgets.Charge(payer, 0, now) > Time::zero(); };
        if (isOver(m_ofUsers, userName))
            return false;
        const bool needsReserve = isOver(m_ofOrigins, origin);
        if (needsReserve && !TakeReserve(userName, origin, double(growth), isVital, now))
            return false;
        if (growth != 0 && user != 0)
            m_ofUsers.Charge(userName, double(growth), now);
        if (growth != 0 && !origin.empty() && !needsReserve)
            m_ofOrigins.Charge(origin, double(growth), now);
        return true;
    }

private:
    bool TakeReserve(std::string_view user, std::string_view origin, double growth, bool isVital, Time now)
    {
        Sockets::Budgets& ofUsers = isVital ? m_vitalReserveOfUsers : m_otherReserveOfUsers;
        if (user.empty() || !ofUsers.Take(user, growth, now))
            return false;
        const bool isLeft = m_reserveOfOrigins.Take(origin, growth, now);
        if (!isLeft)
            ofUsers.Charge(user, -growth, now);
        return isLeft;
    }

    Sockets::Budgets m_ofUsers{Limits::SpaceOfUser};
    Sockets::Budgets m_ofOrigins{Limits::SpaceOfOrigin};
    Sockets::Budgets m_reserveOfOrigins{Limits::ReserveOfOrigin};
    Sockets::Budgets m_vitalReserveOfUsers{Limits::VitalReserveOfUser};
    Sockets::Budgets m_otherReserveOfUsers{Limits::OtherReserveOfUser};
};

} // namespace Backend
