#include "game/screens/sharing/ShareCamera.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ShareCamera> s_type;
} // namespace

Engine::Task<> ShareCamera::Pose()
{
    m_onPose.Raise();
    co_await Engine::DelayRealtime(m_poseTime);
}

Engine::Task<Engine::Image> ShareCamera::CaptureImage(std::string playerName)
{
    m_playerName->SetText(UI::SmartTextParser::Escape(playerName));
    auto& target = Engine::RenderTexture::Create(int(m_imageResolution.x), int(m_imageResolution.y));
    m_camera->m_target = &target;
    SetInPicture(true);
    co_await Engine::NextFrame(); // Texts are written as they start.
    m_camera->SetEnabled(true);
    co_await Engine::EndOfFrame();
    Engine::Image image = Engine::GraphicsDevice::Current().Read(&target);
    SetInPicture(false);
    m_camera->SetEnabled(false);
    Engine::Destroy(&target);

    for (int y = 0; y < image.Height(); ++y) // What shines through on the device doesn't in a picture.
        for (int x = 0; x < image.Width(); ++x)
            image.Pixel(x, y).a = 255;
    co_return image;
}

void ShareCamera::SetInPicture(bool isInPicture) const
{
    for (const Engine::Ref<Engine::GameObject>& object : m_onlyInPicture)
        object->SetActive(isInPicture);
    for (const Engine::Ref<Engine::GameObject>& object : m_notInPicture)
        object->SetActive(!isInPicture);
}

void ShareCamera::Describe(Engine::TypeBuilder<ShareCamera>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ShareCamera::m_messageKey, &ShareCamera::m_camera, &ShareCamera::m_imageResolution, &ShareCamera::m_playerName,
        &ShareCamera::m_onlyInPicture, &ShareCamera::m_notInPicture, &ShareCamera::m_onPose,
        &ShareCamera::m_poseTime>();
}

} // namespace Game
