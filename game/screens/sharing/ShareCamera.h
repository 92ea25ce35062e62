#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/controls/ControlEvent.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

// Takes pictures of the scene that it stands in, for the player to share.
class ShareCamera : public Engine::Component
{
public:
    // Lets what is in the picture take its pose.
    Engine::Task<> Pose();
    Engine::Task<Engine::Image> CaptureImage(std::string playerName);
    // Of the text that goes with the picture.
    const std::string& MessageKey() const { return m_messageKey; }

    static void Describe(Engine::TypeBuilder<ShareCamera>& type);

private:
    void SetInPicture(bool isInPicture) const;

    std::string m_messageKey;
    Engine::Ref<Engine::Camera> m_camera; // Switched off until there is a picture to take.
    Engine::Vector2 m_imageResolution{800, 1200};
    Engine::Ref<UI::SmartText> m_playerName;
    std::vector<Engine::Ref<Engine::GameObject>> m_onlyInPicture;
    std::vector<Engine::Ref<Engine::GameObject>> m_notInPicture;
    Engine::ControlEvent<> m_onPose;
    float m_poseTime = 0; // In seconds.
};

} // namespace Game
