/*
 * Keeps an allowance for each payer's name under one mutex; Charge draws on it and Tidy forgets
 * idle ones.
 */
#include "services/backend/server/TimeBudget.h"

#include "services/backend/server/Limits.h"

namespace Backend
{

TimeBudget::Time TimeBudget::Charge(const Payer& payer, Time cost, Time now)
{
    using Seconds = std::chrono::duration<double>;
    const Limits::Time& own = payer.m_isUser ? Limits::OfUser : Limits::OfAddress;
    const Sockets::Lock lock(m_mutex);
    // An account that exists keeps its balance; rate and burst count only for a new name.
    Account& account = m_accounts.try_emplace(payer.m_name, Engine::Allowance(own.m_rate, own.m_burst)).first->second;
    account.m_lastSeen = now;
    account.m_own.Take(Seconds(cost).count(), now);
    return account.m_own.TimeUntil(0, now);
}

void TimeBudget::Tidy(Time now)
{
    static constexpr auto Calm = std::chrono::minutes(10);
    const Sockets::Lock lock(m_mutex);
    // Each charge renews the time last seen, so only payers idle for over ten minutes go.
    std::erase_if(m_accounts, [now](const auto& entry) { return now - entry.second.m_lastSeen > Calm; });
}

} // namespace Backend
