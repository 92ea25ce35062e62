#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

// Darkens the screen and shows a spinner while the player has to wait, as the newest EnableInputScope says.
class RIRODarkenator : public Core::Singleton<RIRODarkenator>
{
public:
    Engine::Ref<Engine::CanvasGroup> m_loadingSpinner;
    float m_fadeTime = 0.15F;

    // After a delay, in seconds of game time, in which another call may change its mind.
    void Enable(bool enable, float delayBeforeShowingSpinner);
    bool Enabled() const { return m_loadingSpinner->Alpha() > 0; } // Whether anything of it is seen.

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<RIRODarkenator>& type);

private:
    Engine::Tween m_fade;
    bool m_isWanted = false;
};

// Turns its object, as long as that is seen.
class ConnectionSpinner : public Engine::Component
{
public:
    float m_spinSpeed = -200; // In degrees a second.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<ConnectionSpinner>& type);
};

} // namespace Game
