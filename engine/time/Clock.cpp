/*
 * Keeps an application's game time from a replaceable source. BeginFrame measures the time since
 * the last frame and advances the totals; TakeFixedStep then follows the scaled total in steps of
 * its own.
 */
#include "engine/time/Clock.h"

#include "engine/context/Context.h"

#include <algorithm>
#include <utility>

namespace Engine
{

namespace
{
const ApplicationState<Clock> s_clock;

double Seconds(std::chrono::nanoseconds time)
{
    return std::chrono::duration<double>(time).count();
}
} // namespace

Clock::Clock()
{
    SetSource(std::make_shared<SystemClockSource>());
}

Clock& Clock::Current()
{
    return *s_clock;
}

double Clock::RealtimeSinceStartup() const
{
    return Seconds(m_source->Monotonic() - m_startup);
}

void Clock::SetSource(std::shared_ptr<const ClockSource> source)
{
    m_source = std::move(source);
    // Readings of two sources needn't share an origin, so both marks restart here; the accumulated
    // times stay.
    m_startup = m_frameStart = m_source->Monotonic();
}

void Clock::BeginFrame()
{
    const std::chrono::nanoseconds now = m_source->Monotonic();
    m_unscaledDelta = Seconds(now - std::exchange(m_frameStart, now));
    // The cap comes before the scale: a frame of one second at scale 2 adds 2/3 s.
    m_delta = std::min(m_unscaledDelta, MaximumDeltaTime) * m_timeScale;
    m_unscaledTime += m_unscaledDelta;
    m_time += m_delta;
    ++m_frameCount;
}

bool Clock::TakeFixedStep()
{
    constexpr float FixedStep = 0.02F;
    // Meant to be called until it returns false: 0.05 s of new time gives two steps, and the rest
    // waits.
    if (m_fixedTime + FixedStep > m_time)
        return false;
    m_fixedTime += FixedStep;
    return true;
}

} // namespace Engine
