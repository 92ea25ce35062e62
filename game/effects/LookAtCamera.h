#pragma once

#include "engine/graphics/Camera.h"

namespace Game
{

// From there to the main camera: along the ground, or up by a part of its height. Backwards without one.
Engine::Vector3 WayToViewer(const Engine::Vector3& place, float rise = 0);

// Keeps a thing upright and turned to the camera.
class LookAtCamera : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> m_camera; // The main one, when there is none.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<LookAtCamera>& type);
};

} // namespace Game
