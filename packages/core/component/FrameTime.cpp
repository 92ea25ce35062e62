#include "packages/core/component/FrameTime.h"

#include "engine/time/Clock.h"

#include <algorithm>

namespace Core
{

void FrameTime::OnWake()
{
    SingletonBehaviour<FrameTime>::OnWake();
    SetEnabled(false);
}

void FrameTime::BeginFrame()
{
    const Engine::Clock& clock = Engine::Clock::Current();
    if (std::exchange(m_lastFrameCount, clock.FrameCount()) != clock.FrameCount())
        m_frameStart = clock.Ticks();
}

std::int64_t FrameTime::FrameElapsedMilliseconds() const
{
    if (!m_frameStart)
        return 0;
    const std::chrono::nanoseconds elapsed = Engine::Clock::Current().Ticks() - *m_frameStart;
    return std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count();
}

void FrameTime::BeginFrameTimeCapture()
{
    ++m_frameTimeStack;
    SetEnabled(true);
}

void FrameTime::EndFrameTimeCapture()
{
    SetEnabled(--m_frameTimeStack > 0);
}

FrameTime::RateLimiter::RateLimiter(unsigned targetFPS)
    : m_frameTime(*FrameTime::Instance()),
      m_tickInterval(targetFPS > 0 ? std::max(1000 / targetFPS, 1U) : -1)
{
    m_frameTime.BeginFrameTimeCapture();
}

bool FrameTime::RateLimiter::CanProcessMoreInThisFrame() const
{
    return m_tickInterval < 0 || (m_frameTime.IsReady() && m_frameTime.FrameElapsedMilliseconds() < m_tickInterval);
}

} // namespace Core
