#pragma once

#include "engine/animation/Tween.h"
#include "engine/async/Task.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "game/interface/EnableInputScope.h"

namespace Game
{

// Covers the whole screen while what lies below changes, and takes all touches meanwhile.
class LoadingScreenUI : public Engine::Component
{
public:
    Engine::Ref<Engine::CanvasGroup> m_group; // On the canvas's object.
    float m_fadeTime = 0.2F;

    bool ShowingLoadingScreen() const { return m_state != LoadingState::Inactive; }
    // Rather than going already.
    bool IsStaying() const { return ShowingLoadingScreen() && !m_isHiding; }
    // Each ends when the screen has come or gone. One that is going doesn't come back.
    Engine::Task<> ShowAsync();
    Engine::Task<> HideAsync();
    void ShowInstant();

    void OnDestroy() override { m_fade.Kill(); }
    static void Describe(Engine::TypeBuilder<LoadingScreenUI>& type);

private:
    enum class LoadingState
    {
        Inactive,
        LoadIn,
        Loaded,
        LoadOut
    };
    void Fade(LoadingState state, float alpha);

    LoadingState m_state = LoadingState::Inactive;
    bool m_isHiding = false;
    std::optional<EnableInputScope> m_inputScope;
    Engine::Tween m_fade;
};

} // namespace Game
