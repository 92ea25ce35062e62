#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/customization/VisualDatabases.h"
#include "game/utils/PlayerId.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// An emote that a player has sent.
struct EmoteDisplayData
{
    PlayerId m_orvaneId;
    const EmoteDefinition& m_emote;
};

// An emote's picture, or its text if it has none.
class EmoteView : public Engine::Component
{
public:
    void Show(const EmoteDefinition& emote);
    static void Describe(Engine::TypeBuilder<EmoteView>& type);

private:
    Engine::Ref<Engine::UIImage> m_image;
    Engine::Ref<UI::LocaliseSmartText> m_text;
};

// A bubble beside a player in which their emotes pop up.
class EmoteUI : public Engine::Component
{
public:
    // At once, or when the last one has been there for a moment. Of those that wait, the newest counts.
    void Populate(const EmoteDefinition& emote);
    // Or about to.
    bool IsShowing() const { return m_next || m_animation.IsActive(); }

    void OnWake() override;
    void OnUpdate() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<EmoteUI>& type);

private:
    void Play(const EmoteDefinition& emote);
    Engine::Tween ScaleTo(float scale, Engine::Ease ease);

    Engine::Ref<EmoteView> m_view;
    float m_animationTime = 0.3F; // In seconds, as are the others.
    float m_showTime = 2;
    float m_delayAfterAnimationBeforeNewEmote = 1;
    Engine::Ease m_showEase = Engine::Ease::OutBounce;
    Engine::Ease m_hideEase = Engine::Ease::InSine;

    const EmoteDefinition* m_next = nullptr;
    double m_nextTime = 0; // When another one may come.
    Engine::TweenSequence m_animation;
};

} // namespace Game
