#include "game/screens/sharing/ShareCamera.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "packages/sharing/SocialSharing.h"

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
    SetInPicture(true);
    Engine::Image image =
        co_await Sharing::SocialSharing::TakePicture(*m_camera, int(m_imageResolution.x), int(m_imageResolution.y));
    SetInPicture(false);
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
