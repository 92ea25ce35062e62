#pragma once

#include "engine/animation/Animator.h"
#include "game/interface/chests/ChestViews.h"
#include "game/screens/rewards/ARewardPopup.h"

namespace Game
{

// A box waits for a tap, bursts, and gives what is in it, one prize after the other. Those who can't wait tap again.
class RewardPopup : public ARewardPopup
{
public:
    enum class RewardState
    {
        Closed = 0,
        Opening = 1,
        SkippedOpening = 2,
        Opened = 3,
        Closeable = 4
    };
    RewardState CurrentState() const { return m_currentState; }

    // With a RewardPopupContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    Engine::Task<> OnExit(Flow::FlowContext& context) override;
    void OnDestroy() override { StopSounds(); }

    static void Describe(Engine::TypeBuilder<RewardPopup>& type);

private:
    // The scene calls these: for a tap anywhere,
    void OnScreenPressed();
    // when the box bursts,
    void BoxRevealingItems();
    // and when the last prize is in its place.
    void AnimationBridgeEvent();

    Engine::Task<> AutomaticallyOpen();
    void BeginOpening();
    void SkipOpening();
    Engine::Task<> OnAnimationComplete();
    void ShowTapToContinue(bool show) const;
    void StopSounds();

    Engine::Ref<ChestInformationComposite> m_chestInformationComposite;
    Engine::Ref<UI::SmartText> m_tapToContinueText;
    Engine::Ref<Engine::Animator> m_animator; // The box's. It is off until the box opens.
    float m_automaticOpenDelay = 5;
    float m_animationSkipSpeed = 5;
    float m_closeSkipDelay = 2;
    Sounds::AudioEventGuid m_enterSceneSound; // While the box waits.
    Sounds::AudioEventGuid m_openingBoxSound;
    Sounds::AudioEventGuid m_skipRewardsSound; // The box bursts.

    RewardState m_currentState = RewardState::Closed;
    Engine::Sound m_waitingForOpenSoundInstance;
    Engine::Sound m_openingSoundInstance;
};

} // namespace Game
