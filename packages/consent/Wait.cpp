#include "packages/consent/Wait.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"

namespace Privacy
{

Engine::Task<bool> WaitUntilTimed(std::function<bool()> condition, double seconds)
{
    const double end = Engine::Clock::Current().UnscaledTime() + seconds;
    while (!condition())
    {
        if (Engine::Clock::Current().UnscaledTime() >= end)
            co_return false;
        co_await Engine::NextFrame();
    }
    co_return true;
}

} // namespace Privacy
