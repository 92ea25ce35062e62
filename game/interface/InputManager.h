#pragma once

#include "engine/ui/events/EventSystem.h"
#include "game/interface/EnableInputScope.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

// Owns the switch of the whole interface, and moves it as the newest EnableInputScope says.
class InputManager : public Core::Singleton<InputManager>
{
public:
    Engine::Ref<Engine::EventSystem> m_eventSystem;

    bool InputEnabled() const { return m_eventSystem && m_eventSystem->Enabled(); }
    void EnableInput(bool enable)
    {
        if (m_eventSystem)
            m_eventSystem->SetEnabled(enable);
    }

    void OnWake() override
    {
        BaseSingleton::OnWake();
        Listen(EnableInputScope::OnChanged(), [this] { EnableInput(EnableInputScope::EvaluateCurrentInputState()); });
    }
};

} // namespace Game
