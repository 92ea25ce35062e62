#pragma once

#include "engine/time/ClockSource.h"

#include <atomic>
#include <memory>

// The back-end's time, which passes with the machine's, but for what has been left out.
class BackEndClock : public Engine::SystemClockSource
{
public:
    std::chrono::nanoseconds Monotonic() const override { return SystemClockSource::Monotonic() + Skipped(); }
    Engine::DateTime UtcNow() const override { return SystemClockSource::UtcNow().AddTicks(Skipped().count() / 100); }
    void Skip(std::chrono::nanoseconds time) { m_skipped += time.count(); }

private:
    std::chrono::nanoseconds Skipped() const { return std::chrono::nanoseconds(m_skipped); }

    std::atomic<std::int64_t> m_skipped = 0;
};

// Time as it passes in the game: the machine's, or frames of equal length.
class Time
{
public:
    explicit Time(bool isFast) : m_virtual(isFast ? std::make_shared<Engine::VirtualClockSource>() : nullptr) {}

    std::shared_ptr<const Engine::ClockSource> Source() const;
    const std::shared_ptr<BackEndClock>& BackEnd() const { return m_backEnd; }

    // A new match draws its chances from how long its first device has run.
    void Begin(std::chrono::milliseconds time);
    // Nothing happens on the device meanwhile.
    void Pass(std::chrono::milliseconds time);
    void NextFrame();

private:
    std::shared_ptr<Engine::VirtualClockSource> m_virtual;
    std::shared_ptr<const Engine::ClockSource> m_machine = std::make_shared<Engine::SystemClockSource>();
    std::shared_ptr<BackEndClock> m_backEnd = std::make_shared<BackEndClock>();
    std::chrono::steady_clock::time_point m_due;
};
