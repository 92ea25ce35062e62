#pragma once

#include "engine/graphics/Camera.h"

namespace Game
{

// Along the ground, from there to the main camera. Backwards without one.
Engine::Vector3 WayToViewer(const Engine::Vector3& place);

// Keeps a thing upright and turned to the camera.
class LookAtCamera : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> m_camera; // The main one, when there is none.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<LookAtCamera>& type);
};

} // namespace Game
