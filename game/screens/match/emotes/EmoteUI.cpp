#include "game/screens/match/emotes/EmoteUI.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<EmoteView> s_view;
const Engine::RegisteredType<EmoteUI> s_bubble;
} // namespace

void EmoteView::Show(const EmoteDefinition& emote)
{
    m_image->GetGameObject().SetActive(bool(emote.m_image));
    m_text->GetGameObject().SetActive(!emote.m_image);
    if (emote.m_image)
        m_image->SetSprite(emote.m_image.Get());
    else
        m_text->SetKey(emote.m_text);
    m_image->SetColour(emote.m_pallet);
    m_text->TextComponent()->SetColour(emote.m_pallet);
}

void EmoteView::Describe(Engine::TypeBuilder<EmoteView>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&EmoteView::m_image, &EmoteView::m_text>();
}

// ---- The bubble ----------------------------------------------------------------------------------------------------

void EmoteUI::OnWake()
{
    GetTransform().SetLocalScale({});
}

void EmoteUI::Populate(const EmoteDefinition& emote)
{
    if (IsActiveAndEnabled())
        m_next = &emote;
}

void EmoteUI::OnUpdate()
{
    const double now = Engine::Clock::Current().Time();
    if (!m_next || now < m_nextTime)
        return;
    m_nextTime = now + double(m_delayAfterAnimationBeforeNewEmote);
    Play(*std::exchange(m_next, nullptr));
}

void EmoteUI::Play(const EmoteDefinition& emote)
{
    m_animation.Kill();
    GetTransform().SetLocalScale({});
    m_view->Show(emote);
    m_animation = {};
    m_animation.Append(ScaleTo(1, m_showEase)).AppendInterval(m_showTime).Append(ScaleTo(0, m_hideEase));
}

Engine::Tween EmoteUI::ScaleTo(float scale, Engine::Ease ease)
{
    return Engine::ScaleTo(GetTransform(), {scale, scale, scale}, m_animationTime).SetEase(ease);
}

void EmoteUI::OnDisable()
{
    m_next = nullptr;
    m_animation.Kill();
    GetTransform().SetLocalScale({});
}

void EmoteUI::Describe(Engine::TypeBuilder<EmoteUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &EmoteUI::m_view, &EmoteUI::m_animationTime, &EmoteUI::m_showTime,
        &EmoteUI::m_delayAfterAnimationBeforeNewEmote, &EmoteUI::m_showEase, &EmoteUI::m_hideEase>();
}

} // namespace Game
