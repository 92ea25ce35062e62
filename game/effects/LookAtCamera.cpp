#include "game/effects/LookAtCamera.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LookAtCamera> s_type;
} // namespace

Engine::Vector3 WayToViewer(const Engine::Vector3& place, float rise)
{
    const Engine::Camera* camera = Engine::Camera::Main();
    const Engine::Vector3 way = camera ? camera->GetTransform().Position() - place : Engine::Vector3();
    const bool isAbove = std::hypot(way.x, way.z) <= 1e-5F;
    return isAbove ? -Engine::Vector3::Forward : Normalised(Engine::Vector3{way.x, rise * way.y, way.z});
}

void LookAtCamera::OnUpdate()
{
    if (const Engine::Camera* camera = m_camera ? m_camera.Get() : Engine::Camera::Main())
        GetTransform().SetRotation(Engine::LookRotation(camera->GetTransform().Position() - GetTransform().Position()));
}

void LookAtCamera::Describe(Engine::TypeBuilder<LookAtCamera>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LookAtCamera::m_camera>();
}

} // namespace Game
