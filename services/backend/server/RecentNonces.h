#pragma once

#include "services/sockets/Mutex.h"

#include <cstdint>
#include <set>
#include <vector>

namespace Backend
{

// The last requests of all, so that nobody is told again what another has asked. Those that change something are
// remembered for good besides.
class RecentNonces
{
public:
    // False when the request came before.
    bool Take(std::int64_t nonce)
    {
        const Sockets::Lock lock(m_mutex);
        if (!m_known.insert(nonce).second)
            return false;
        if (m_order.size() < Count)
            m_order.push_back(nonce);
        else
        {
            m_known.erase(std::exchange(m_order[m_oldest], nonce));
            m_oldest = (m_oldest + 1) % Count;
        }
        return true;
    }

private:
    static constexpr std::size_t Count = 200'000;

    Sockets::Mutex m_mutex;
    std::set<std::int64_t> m_known __attribute__((guarded_by(m_mutex))); // Clients could choose them to share a hash.
    std::vector<std::int64_t> m_order __attribute__((guarded_by(m_mutex)));
    std::size_t m_oldest __attribute__((guarded_by(m_mutex))) = 0;
};

} // namespace Backend
