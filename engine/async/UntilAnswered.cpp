#include "engine/async/UntilAnswered.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/time/Clock.h"

namespace Engine
{

namespace
{

const ApplicationState<int> s_absences;

} // namespace

Absence::Absence()
{
    ++*s_absences;
}

Absence::~Absence()
{
    --*s_absences;
}

// An application that is paused has no frames, and the long one after the pause counts as any other.
Task<bool> UntilAnswered(std::function<bool()> condition, double seconds)
{
    const Clock& clock = Clock::Current();
    double attended = 0;
    while (!condition())
    {
        if (attended >= seconds)
            co_return false;
        co_await NextFrame();
        if (*s_absences == 0)
            attended += std::min<double>(clock.UnscaledDeltaTime(), Clock::MaximumDeltaTime);
    }
    co_return true;
}

} // namespace Engine
