#pragma once

#include <cstddef>

namespace Core
{

// Threads that write to values this far apart don't slow each other down.
inline constexpr std::size_t CacheLineSize = 64;

// Waits for another thread that will be done in no time: never sleeps, but lets others run now and then, since on a
// busy phone the other one may need this very core.
class SpinWait
{
public:
    void SpinOnce();

private:
    unsigned m_count = 0;
};

} // namespace Core
