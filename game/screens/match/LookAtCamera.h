#pragma once

#include "engine/graphics/Camera.h"

namespace Game
{

// Keeps a thing upright and turned to the camera.
class LookAtCamera : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> m_camera; // The main one, when there is none.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<LookAtCamera>& type);
};

} // namespace Game
