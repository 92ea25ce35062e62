#include "game/screens/match/LookAtCamera.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LookAtCamera> s_type;
} // namespace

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
