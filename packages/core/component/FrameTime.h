#pragma once

#include "packages/core/singletons/Singleton.h"

#include <chrono>
#include <optional>

namespace Core
{

// The time that the current frame has taken so far, for work that spreads over frames. It measures only while somebody
// captures, and is ready from the next frame on.
class FrameTime : public SingletonBehaviour<FrameTime>
{
public:
    static constexpr int ExecutionOrder = -32000; // Before all others, whose time counts.

    bool IsReady() const { return m_frameStart.has_value(); }
    std::int64_t FrameElapsedMilliseconds() const;

    void BeginFrameTimeCapture();
    void EndFrameTimeCapture();

    // Tells work how much it may do in a frame to keep up a frame rate; 0 is no limit.
    class RateLimiter
    {
    public:
        explicit RateLimiter(unsigned targetFPS);
        ~RateLimiter() { m_frameTime.EndFrameTimeCapture(); }
        RateLimiter(const RateLimiter&) = delete;
        RateLimiter& operator=(const RateLimiter&) = delete;

        bool CanProcessMoreInThisFrame() const;

    private:
        FrameTime& m_frameTime;
        std::int64_t m_tickInterval; // In milliseconds; -1 without a limit.
    };

    void OnWake() override;
    void OnFixedUpdate() override { BeginFrame(); }
    void OnUpdate() override { BeginFrame(); }
    void OnDisable() override { m_frameStart.reset(); }

private:
    void BeginFrame();

    std::optional<std::chrono::nanoseconds> m_frameStart;
    int m_lastFrameCount = -1;
    int m_frameTimeStack = 0; // Open captures.
};

} // namespace Core
