#pragma once

#include "services/backend/server/Limits.h"

namespace Backend
{

// Counts who makes the server keep how many bytes: a user, and all who come from one place. Whoever has used up theirs
// can still change what is there, so that one player there who wants to fill the disk takes no saved game from others.
class SpaceBudget
{
public:
    using Time = Sockets::Budgets::Time;

    // Neither is there always: 0 and nowhere pay nothing. False when the payer has none left; less is always fine.
    bool Take(std::int64_t user, std::string_view origin, std::int64_t growth, Time now)
    {
        const auto charge = [&](std::int64_t size)
        {
            const Time ofUser = user != 0 ? m_ofUsers.Charge(std::to_string(user), double(size), now) : Time::zero();
            const Time ofOrigin = !origin.empty() ? m_ofOrigins.Charge(origin, double(size), now) : Time::zero();
            return std::max(ofUser, ofOrigin);
        };
        if (growth > 0 && charge(0) > Time::zero())
            return false;
        if (growth != 0)
            charge(growth);
        return true;
    }

private:
    Sockets::Budgets m_ofUsers{Limits::SpaceOfUser};
    Sockets::Budgets m_ofOrigins{Limits::SpaceOfOrigin};
};

} // namespace Backend
