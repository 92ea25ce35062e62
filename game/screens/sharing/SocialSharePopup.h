#pragma once

#include "engine/animation/Animation.h"
#include "engine/graphics/Image.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

class ShareCamera;

// Takes a picture of the player's ball, and offers to share it. Each visit has a new one, taken before the screen
// shows.
class SocialSharePopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnDestroy() override;

    // For the button.
    void OnShareButtonPressed();

    static void Describe(Engine::TypeBuilder<SocialSharePopup>& type);

private:
    void Show(const Engine::Image& picture);

    Engine::Ref<Engine::UIImage> m_sharingImage;
    Engine::Ref<Engine::Animation> m_flash;
    Sounds::AudioEventGuid m_shutterSFX;

    Engine::Ref<ShareCamera> m_shareCamera;
    Engine::Ref<Engine::Texture> m_texture;
    Engine::Ref<Engine::Sprite> m_sprite;
};

} // namespace Game
