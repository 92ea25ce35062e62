#include "game/effects/LookAtCamera.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LookAtCamera> s_type;
} // namespace

Engine::Vector3 WayToViewer(const Engine::Vector3& place)
{
    const Engine::Camera* camera = Engine::Camera::Main();
    const Engine::Vector3 way = camera ? camera->GetTransform().Position() - place : Engine::Vector3();
    const Engine::Vector3 level{way.x, 0, way.z};
    return Length(level) > 1e-5F ? Normalised(level) : -Engine::Vector3::Forward;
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
