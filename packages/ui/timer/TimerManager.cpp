#include "packages/ui/timer/TimerManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<TimerManager> s_type;

std::int64_t CurrentSecond()
{
    return Engine::Clock::Current().UtcNow().Ticks() / Engine::DateTime::TicksPerSecond;
}

} // namespace

void TimerManager::RegisterTimer(const Engine::Object& context, std::function<bool()> callback)
{
    UnregisterTimer(context);
    if (m_registeredTimers.empty())
        m_second = CurrentSecond();
    m_registeredTimers.push_back({&context, std::move(callback)});
}

void TimerManager::UnregisterTimer(const Engine::Object& context)
{
    for (Timer& timer : m_registeredTimers)
        if (timer.m_context.Get() == &context)
            timer.m_callback = nullptr; // It goes with the next call, as this may be within one.
}

void TimerManager::OnUpdate()
{
    const std::int64_t second = CurrentSecond();
    if (m_registeredTimers.empty() || std::exchange(m_second, second) == second)
        return;
    const std::size_t count = m_registeredTimers.size(); // Those that come meanwhile wait for the next second.
    for (std::size_t i = 0; i < count; ++i)
    {
        const Timer timer = m_registeredTimers[i];
        bool goesOn = false;
        if (timer.m_callback && timer.m_context)
            Engine::CallGuarded([&] { goesOn = timer.m_callback(); });
        if (!goesOn)
            m_registeredTimers[i].m_callback = nullptr;
    }
    std::erase_if(m_registeredTimers, [](const Timer& timer) { return !timer.m_callback; });
}

} // namespace UI
