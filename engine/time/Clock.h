#pragma once

#include "engine/time/ClockSource.h"

#include <cstdint>
#include <memory>

namespace Engine
{

// The time as one application sees it. Frame times stand still within a frame; RealtimeSinceStartup, Ticks and the
// wall clocks go on.
class Clock
{
public:
    Clock();
    static Clock& Current();

    int FrameCount() const { return m_frameCount; }

    // Seconds that this frame adds to the game's time, after the time scale and the cap of MaximumDeltaTime.
    float DeltaTime() const { return float(m_delta); }
    float UnscaledDeltaTime() const { return float(m_unscaledDelta); }
    double Time() const { return m_time; }
    double UnscaledTime() const { return m_unscaledTime; }

    void SetTimeScale(float scale) { m_timeScale = scale; }

    double RealtimeSinceStartup() const;
    std::chrono::nanoseconds Ticks() const { return m_source->Monotonic(); }
    DateTime UtcNow() const { return m_source->UtcNow(); }
    DateTime LocalNow() const { return m_source->LocalNow(); }

    // For parts that run by a clock source of their own.
    const std::shared_ptr<const ClockSource>& Source() const { return m_source; }

    // The frame loop's own: where time comes from, and the start of a frame.
    void SetSource(std::shared_ptr<const ClockSource> source);
    void BeginFrame();

    // Counts one more fixed step if the game's time has reached it.
    bool TakeFixedStep();

    static constexpr double MaximumDeltaTime = 1.0 / 3.0;

private:
    std::shared_ptr<const ClockSource> m_source;
    std::chrono::nanoseconds m_startup{};
    std::chrono::nanoseconds m_frameStart{};
    int m_frameCount = 0;
    double m_delta = 0;
    double m_unscaledDelta = 0;
    double m_time = 0;
    double m_unscaledTime = 0;
    double m_fixedTime = 0;
    float m_timeScale = 1;
};

} // namespace Engine
