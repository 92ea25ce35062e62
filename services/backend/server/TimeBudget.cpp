#include "services/backend/server/TimeBudget.h"

#include "services/backend/server/Limits.h"

namespace Backend
{

namespace
{

using Seconds = std::chrono::duration<double>;

constexpr auto Calm = std::chrono::minutes(10); // Whoever asks for nothing for so long has all of their own again.

} // namespace

TimeBudget::Time TimeBudget::Reserve(const Payer& payer, Time cost, Time now)
{
    const Sockets::Lock lock(m_mutex);
    LookAtLoad(now);
    Engine::Allowance& own = AccountOf(payer, now).m_own;
    if (own.Take(Seconds(cost).count(), now))
    {
        m_taken += cost;
        return {};
    }
    own.Take(Seconds(cost).count() * Limits::Surcharge, now);
    const Time begin = std::max(now, m_lineEnd);
    m_lineEnd = begin + std::chrono::duration_cast<Time>(cost / m_pace);
    return begin - now;
}

void TimeBudget::Settle(const Payer& payer, Time difference, Time heldUp, Time now)
{
    const Sockets::Lock lock(m_mutex);
    m_heldUp += heldUp;
    ++m_settled;
    if (AccountOf(payer, now).m_own.Take(Seconds(difference).count(), now))
        m_taken += difference;
    else
        m_lineEnd += std::chrono::duration_cast<Time>(difference / m_pace);
}

void TimeBudget::Tidy(Time now)
{
    const Sockets::Lock lock(m_mutex);
    std::erase_if(m_accounts, [now](const auto& entry) { return now - entry.second.m_lastSeen > Calm; });
}

TimeBudget::Account& TimeBudget::AccountOf(const Payer& payer, Time now)
{
    const Limits::Time& own = payer.m_isUser ? Limits::OfUser : Limits::OfAddress;
    Account& account = m_accounts.try_emplace(payer.m_name, Engine::Allowance(own.m_rate, own.m_burst)).first->second;
    account.m_lastSeen = now;
    return account;
}

void TimeBudget::LookAtLoad(Time now)
{
    constexpr Time Window = std::chrono::milliseconds(100);
    constexpr Time LongDelay = std::chrono::milliseconds(2); // On the average.
    constexpr double Least = 0.1;
    if (now - m_windowBegin < Window)
        return;
    // Slowly, since whoever has waited long comes back with others who have.
    m_load += (Seconds(m_taken) / Seconds(now - m_windowBegin) - m_load) / 50;
    m_pace *= m_heldUp > m_settled * LongDelay ? 0.7 : 1.1;
    m_pace = std::clamp(m_pace, Least, std::max(m_cores * Limits::Load - m_load, Least));
    m_windowBegin = now;
    m_taken = {};
    m_heldUp = {};
    m_settled = 0;
}

} // namespace Backend
