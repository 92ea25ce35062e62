#include "game/stage/Backdrop.h"

#include "engine/objects/Transform.h"

namespace Game
{

void Backdrop::OpenCamera()
{
    m_matchCamera = Engine::Camera::Main();
    if (m_matchCamera)
        m_matchCamera->SetEnabled(false);
    m_camera = &Engine::GameObject::Create("Camera", &GetTransform()).AddComponent<Engine::Camera>();
    m_camera->m_isMain = true;
}

void Backdrop::WakeMatchCamera()
{
    if (const Engine::Ref<Engine::Camera> camera = std::exchange(m_matchCamera, nullptr))
        camera->SetEnabled(true);
}

void Backdrop::OnDestroy()
{
    WakeMatchCamera();
    StageView::OnDestroy();
}

} // namespace Game
