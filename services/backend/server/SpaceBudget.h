#pragma once

#include "services/backend/server/Limits.h"

namespace Backend
{

// Counts who makes the server keep how many bytes: a user, and all who come from one place. Whoever has used up theirs
// can still change what is there, so that one player there who wants to fill the disk takes no saved game from others.
// Nor do they keep others from playing: the place has reserves, one of them for what is vital, and each user a
// little of those.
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
        if (needsReserve && !(isVital ? m_vitalReserve : m_otherReserve).Take(userName, origin, double(growth), now))
            return false;
        if (growth != 0 && user != 0)
            m_ofUsers.Charge(userName, double(growth), now);
        if (growth != 0 && !origin.empty() && !needsReserve)
            m_ofOrigins.Charge(origin, double(growth), now);
        return true;
    }

private:
    struct Reserve
    {
        bool Take(std::string_view user, std::string_view origin, double growth, Time now)
        {
            if (user.empty() || !m_ofUsers.Take(user, growth, now))
                return false;
            const bool isLeft = m_ofOrigins.Take(origin, growth, now);
            if (!isLeft)
                m_ofUsers.Charge(user, -growth, now);
            return isLeft;
        }

        Sockets::Budgets m_ofUsers;
        Sockets::Budgets m_ofOrigins;
    };

    Sockets::Budgets m_ofUsers{Limits::SpaceOfUser};
    Sockets::Budgets m_ofOrigins{Limits::SpaceOfOrigin};
    Reserve m_vitalReserve{
        Sockets::Budgets(Limits::VitalReserveOfUser), Sockets::Budgets(Limits::VitalReserveOfOrigin)};
    Reserve m_otherReserve{
        Sockets::Budgets(Limits::OtherReserveOfUser), Sockets::Budgets(Limits::OtherReserveOfOrigin)};
};

} // namespace Backend
