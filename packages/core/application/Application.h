#pragma once

#include "engine/events/Event.h"
#include "packages/core/singletons/Singleton.h"

namespace Core
{

// Tells the code outside of components what the phone does with the application.
class Application : public SingletonBehaviour<Application>
{
public:
    // With true as the application is paused, with false as it goes on.
    static Engine::Event<bool>& ApplicationPaused() { return Instance()->m_applicationPaused; }
    static Engine::Event<bool>& ApplicationFocused() { return Instance()->m_applicationFocused; }
    static Engine::Event<>& ApplicationQuit() { return Instance()->m_applicationQuit; }

    void OnPause(bool paused) override { m_applicationPaused.Raise(paused); }
    void OnFocus(bool hasFocus) override { m_applicationFocused.Raise(hasFocus); }
    void OnQuit() override { m_applicationQuit.Raise(); }

private:
    Engine::Event<bool> m_applicationPaused;
    Engine::Event<bool> m_applicationFocused;
    Engine::Event<> m_applicationQuit;
};

} // namespace Core
