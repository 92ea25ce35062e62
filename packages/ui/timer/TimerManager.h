#pragma once

#include "packages/core/singletons/Singleton.h"

#include <functional>

namespace UI
{

// Calls all countdowns together, whenever the clock's second changes: for everything on the screen that shows how long
// something still takes.
//
//     UI::TimerManager::Instance()->RegisterTimer(*this, [this] { return ShowTimeLeft(); });
class TimerManager : public Core::Singleton<TimerManager>
{
public:
    // Until the callback answers false, the context is gone or unregistered. A context has one callback, its last.
    void RegisterTimer(const Engine::Object& context, std::function<bool()> callback);
    void UnregisterTimer(const Engine::Object& context);

    void OnUpdate() override;

private:
    struct Timer
    {
        Engine::Ref<Engine::Object> m_context;
        std::function<bool()> m_callback;
    };

    std::vector<Timer> m_registeredTimers;
    std::int64_t m_second = 0; // Of the last call.
};

} // namespace UI
