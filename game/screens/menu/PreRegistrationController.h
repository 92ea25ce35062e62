#pragma once

#include "engine/async/Task.h"
#include "engine/objects/Component.h"

namespace Game
{

// Gives those who have waited for the game's first day their gift, when they come to the menu and know it a little.
class PreRegistrationController : public Engine::Component
{
public:
    void OnWake() override;
    static void Describe(Engine::TypeBuilder<PreRegistrationController>& type) { type.Base<Engine::Component>(); }

private:
    Engine::Task<> CheckForRewards();

    bool m_isChecking = false;
};

} // namespace Game
