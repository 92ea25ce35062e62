#pragma once

#include "engine/time/DateTime.h"

#include <chrono>
#include <memory>

namespace Engine
{

// Where an application takes its time from: the machine, or a test or simulation that moves time by hand.
class ClockSource
{
public:
    virtual ~ClockSource() = default;

    // Time since an arbitrary moment; never goes back, and goes on while the machine sleeps.
    virtual std::chrono::nanoseconds Monotonic() const = 0;
    virtual DateTime UtcNow() const = 0;
    virtual DateTime LocalNow() const = 0;
};

class SystemClockSource : public ClockSource
{
public:
    std::chrono::nanoseconds Monotonic() const override;
    DateTime UtcNow() const override;
    DateTime LocalNow() const override;
};

// Stands still until it is told to move. Several applications may share one.
class VirtualClockSource : public ClockSource
{
public:
    explicit VirtualClockSource(DateTime utc = DateTime::FromParts({2024, 1, 1, 12, 0, 0, 0}, DateTime::Kind::Utc));

    std::chrono::nanoseconds Monotonic() const override { return m_elapsed; }
    DateTime UtcNow() const override;
    DateTime LocalNow() const override;

    void Advance(std::chrono::nanoseconds time) { m_elapsed += time; }

    // Moves the wall clock only, as a user does in the device's settings.
    void SetUtcNow(DateTime utc);
    void SetLocalOffset(std::chrono::minutes offset) { m_localOffset = offset; }

private:
    std::chrono::nanoseconds m_elapsed{};
    std::chrono::minutes m_localOffset{};
    DateTime m_utcAtStart;
};

} // namespace Engine
