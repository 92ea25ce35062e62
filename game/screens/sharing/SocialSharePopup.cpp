#include "game/screens/sharing/SocialSharePopup.h"

#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/sharing/ShareCamera.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/sharing/SocialSharing.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<SocialSharePopup> s_type;

void Report(const ScreenServices& game, RIROAnalytics::CountType countType)
{
    game.m_live.m_analytics.Share(RIROSave::CustomizationBallID.Get(), RIROSave::CustomizationFlagID.Get(), countType);
}

} // namespace

Engine::Task<> SocialSharePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    Report(Game(), RIROAnalytics::CountType::Click);
    m_shareCamera = Engine::FindObject<ShareCamera>();
    co_await m_shareCamera->Pose();
    m_flash->Play();
    m_shutterSFX.PlayOneShot();
    Show(co_await m_shareCamera->CaptureImage(Game().m_realtime.m_localPlayer->Name()));
}

void SocialSharePopup::Show(const Engine::Image& picture)
{
    m_texture = &Engine::Texture::Create(picture);
    m_sprite = &Engine::Sprite::Create(*m_texture);
    m_sharingImage->SetSprite(m_sprite.Get());
}

void SocialSharePopup::OnShareButtonPressed()
{
    Report(Game(), RIROAnalytics::CountType::Conversion);
    Game().m_live.m_sharing.ShareImage(
        *m_texture->Pixels(), Localisation::LocalisationManager::Instance()->Translate(m_shareCamera->MessageKey()), "",
        "screenshot");
}

void SocialSharePopup::OnDestroy()
{
    Engine::Destroy(m_sprite.Get());
    Engine::Destroy(m_texture.Get());
}

void SocialSharePopup::Describe(Engine::TypeBuilder<SocialSharePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&SocialSharePopup::m_sharingImage, &SocialSharePopup::m_flash, &SocialSharePopup::m_shutterSFX>();
    type.Method<&SocialSharePopup::OnShareButtonPressed>("_OnShareButtonPressed");
}

} // namespace Game
