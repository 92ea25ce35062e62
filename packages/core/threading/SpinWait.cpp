/*
 * Gives the core a pause hint on x86-64 and AArch64, and yields the thread on every 64th call.
 */
#include "packages/core/threading/SpinWait.h"

#include <thread>

namespace Core
{

void SpinWait::SpinOnce()
{
    constexpr unsigned SpinsBeforeYield = 64;
    if (++m_count % SpinsBeforeYield == 0)
        std::this_thread::yield();
#if defined(__x86_64__)
    __builtin_ia32_pause();
#elif defined(__aarch64__)
    asm volatile("yield");
#endif
}

} // namespace Core
