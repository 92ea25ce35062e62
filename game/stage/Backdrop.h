#pragma once

#include "engine/graphics/Camera.h"
#include "game/stage/StageView.h"

namespace Game
{

// The world behind a screen, seen by a camera of its own. The match's rests meanwhile.
class Backdrop : public StageView
{
public:
    void OnDestroy() override;

protected:
    void OpenCamera();
    // At the latest when this goes.
    void WakeMatchCamera();

    Engine::Ref<Engine::Camera> m_camera; // None until it is opened.

private:
    Engine::Ref<Engine::Camera> m_matchCamera;
};

} // namespace Game
