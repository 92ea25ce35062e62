#include "services/sockets/Budgets.h"

#include "services/sockets/Origin.h"

#include <algorithm>

namespace Sockets
{

Budgets::Time Budgets::Charge(std::string_view payer, double amount, Time now)
{
    const Lock lock(m_mutex);
    const Time wait = ChargeAlone(payer, amount, now);
    const std::string_view network = NetworkOf(payer);
    return network == payer ? wait : std::max(wait, ChargeAlone(network, amount / BusyLines, now));
}

Budgets::Time Budgets::ChargeAlone(std::string_view payer, double amount, Time now)
{
    auto found = m_left.find(payer);
    if (found == m_left.end())
    {
        ForgetTheRich(now);
        found = m_left.emplace(payer, Engine::Allowance(m_income.m_rate, m_income.m_burst)).first;
    }
    found->second.Take(amount, now);
    return found->second.TimeUntil(0, now);
}

bool Budgets::Take(std::string_view payer, double amount, Time now)
{
    const bool has = Charge(payer, amount, now) == Time::zero();
    if (!has)
        Charge(payer, -amount, now);
    return has;
}

// Whoever has all there is to save up again is as good as new. Looked for only when there are twice as many as were
// left the last time.
void Budgets::ForgetTheRich(Time now)
{
    constexpr std::size_t Few = 1000;
    if (m_left.size() < m_many)
        return;
    std::erase_if(
        m_left, [&](const auto& entry) { return entry.second.TimeUntil(m_income.m_burst, now) == Time::zero(); });
    m_many = std::max(Few, 2 * m_left.size());
}

} // namespace Sockets
