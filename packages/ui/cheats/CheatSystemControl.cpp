#include "packages/ui/cheats/CheatSystemControl.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/events/EventSystem.h"
#include "packages/ui/cheats/CheatSystemScreen.h"

namespace UI
{

using Engine::Input;
using Engine::Key;
using Engine::KeyEvent;

namespace
{
const Engine::RegisteredType<CheatSystemControl> s_type;
} // namespace

void CheatSystemControl::Describe(Engine::TypeBuilder<CheatSystemControl>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CheatSystemControl::m_opensOnKeyPress, &CheatSystemControl::m_key, &CheatSystemControl::m_modifiers,
        &CheatSystemControl::m_opensOnMultiTap, &CheatSystemControl::m_taps>();
}

void CheatSystemControl::OnUpdate()
{
    if (!Engine::EventSystem::Current()) // Which takes what has been done.
        return;
    auto& screen = *GetComponent<CheatSystemScreen>();
    const bool isTapped = IsTapped();
    if ((m_opensOnKeyPress && IsKeyPressed()) || (m_opensOnMultiTap && isTapped))
        screen.IsShown() ? screen.Hide() : screen.Show();
    else if (
        screen.IsShown() &&
        std::erase_if(Input::Current().m_keys, [](const KeyEvent& key) { return key.m_key == Key::Escape; }) > 0)
        screen.GoBack();
}

bool CheatSystemControl::IsKeyPressed() const
{
    return std::ranges::any_of(
        Input::Current().m_keys,
        [this](const KeyEvent& key)
        {
            const int modifiers = (key.m_shift ? Shift : 0) + (key.m_control ? Ctrl : 0) + (key.m_alt ? Alt : 0);
            return key.m_key == m_key && modifiers == m_modifiers;
        });
}

bool CheatSystemControl::IsTapped()
{
    constexpr double LongestPause = 0.4;
    constexpr float Edge = 0.9F; // Of the screen's height.

    const double now = Engine::Clock::Current().UnscaledTime();
    bool isComplete = false;
    for (const Engine::PointerEvent& event : Input::Current().m_pointers)
    {
        if (event.m_phase != Engine::PointerEvent::Phase::Down)
            continue;
        const bool isAbove = event.m_position.y > Edge * float(Engine::Device::Current().m_screenHeight);
        if (!isAbove || now - m_lastTap > LongestPause)
            m_tapCount = 0;
        m_tapCount += isAbove;
        m_lastTap = now;
        if (m_tapCount == m_taps)
        {
            m_tapCount = 0;
            isComplete = true;
        }
    }
    return isComplete;
}

} // namespace UI
