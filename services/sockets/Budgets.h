#pragma once

#include "engine/time/Allowance.h"
#include "services/sockets/Mutex.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace Sockets
{

// What somebody may take of something: so much each second, and so much saved up.
struct Income
{
    double m_rate;
    double m_burst;
};

// Counts who takes how much of something. Each payer, such as a place that clients come from, has the same income. What
// lines of IPv6 take, their network pays for as well: it has the income of a few. Any thread may use it.
class Budgets
{
public:
    using Time = std::chrono::nanoseconds;
    static Time Now() { return std::chrono::steady_clock::now().time_since_epoch(); }

    explicit Budgets(const Income& income) : m_income(income) {}

    // Takes so much, or gives it back when it's less than nothing. Returns how long the payer would have to ask for
    // nothing to have something left again: not at all, for those who keep to their own.
    Time Charge(std::string_view payer, double amount, Time now);
    // For what is refused otherwise: takes it only when the payer has it. So whoever asks without end gets their
    // income.
    bool Take(std::string_view payer, double amount, Time now);

private:
    struct TextHash : std::hash<std::string_view>
    {
        using is_transparent = void;
    };

    Time ChargeAlone(std::string_view payer, double amount, Time now) __attribute__((requires_capability(m_mutex)));
    void ForgetTheRich(Time now) __attribute__((requires_capability(m_mutex)));

    const Income m_income;
    Mutex m_mutex;
    std::unordered_map<std::string, Engine::Allowance, TextHash, std::equal_to<>> m_left
        __attribute__((guarded_by(m_mutex)));
    std::size_t m_many __attribute__((guarded_by(m_mutex))) = 1000;
};

} // namespace Sockets
