#include "game/screens/rewards/RewardPopup.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RewardPopup> s_type;
} // namespace

Engine::Task<> RewardPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    if (const auto* shown = context.AnyUserData().As<RewardPopupContext>())
    {
        m_chestInformationComposite->Show(shown->m_chest);
        SetupUI(shown->m_reward);
    }
    m_waitingForOpenSoundInstance = m_enterSceneSound.PlayOneShot();
}

Engine::Task<> RewardPopup::OnEnter(Flow::FlowContext& /*context*/)
{
    AutomaticallyOpen().Forget();
    co_return;
}

Engine::Task<> RewardPopup::OnExit(Flow::FlowContext& context)
{
    StopSounds();
    return ARewardPopup::OnExit(context);
}

// ---- The box -------------------------------------------------------------------------------------------------------

Engine::Task<> RewardPopup::AutomaticallyOpen()
{
    co_await Engine::Delay(m_automaticOpenDelay);
    if (m_currentState == RewardState::Closed)
        BeginOpening();
}

void RewardPopup::OnScreenPressed()
{
    switch (m_currentState)
    {
    case RewardState::Closed:
        return BeginOpening();
    case RewardState::Opening:
        return SkipOpening();
    case RewardState::Closeable:
        return ClosePopup();
    default:
        return;
    }
}

void RewardPopup::BeginOpening()
{
    m_currentState = RewardState::Opening;
    ShowTapToContinue(false);
    m_animator->SetEnabled(true);
    m_waitingForOpenSoundInstance.Stop();
    m_openingSoundInstance = m_openingBoxSound.PlayOneShot();
}

void RewardPopup::SkipOpening()
{
    m_currentState = RewardState::SkippedOpening;
    m_animator->m_speed = m_animationSkipSpeed;
    m_rewardUI->m_pace = m_animationSkipSpeed;
    m_openingSoundInstance.Stop();
    m_skipRewardsSound.PlayOneShot();
}

void RewardPopup::BoxRevealingItems()
{
    if (m_currentState == RewardState::Opening) // Who skips has heard it.
    {
        m_openingSoundInstance.Stop();
        m_skipRewardsSound.PlayOneShot();
    }
    m_rewardUI->Reveal().Forget();
}

void RewardPopup::AnimationBridgeEvent()
{
    if (m_currentState != RewardState::Opened)
        OnAnimationComplete().Forget();
}

Engine::Task<> RewardPopup::OnAnimationComplete()
{
    m_currentState = RewardState::Opened;
    co_await Engine::Delay(m_closeSkipDelay);
    ShowTapToContinue(true);
    m_currentState = RewardState::Closeable;
}

void RewardPopup::ShowTapToContinue(bool show) const
{
    if (m_tapToContinueText)
        m_tapToContinueText->GetGameObject().SetActive(show);
}

void RewardPopup::StopSounds()
{
    m_waitingForOpenSoundInstance.Stop();
    m_openingSoundInstance.Stop();
}

void RewardPopup::Describe(Engine::TypeBuilder<RewardPopup>& type)
{
    type.Base<ARewardPopup>();
    type.Fields<
        &RewardPopup::m_chestInformationComposite, &RewardPopup::m_tapToContinueText, &RewardPopup::m_animator,
        &RewardPopup::m_automaticOpenDelay, &RewardPopup::m_animationSkipSpeed, &RewardPopup::m_closeSkipDelay,
        &RewardPopup::m_enterSceneSound, &RewardPopup::m_openingBoxSound, &RewardPopup::m_skipRewardsSound>();
    type.Method<&RewardPopup::OnScreenPressed>("_OnScreenPressed");
    type.Method<&RewardPopup::AnimationBridgeEvent>("_AnimationBridgeEvent");
    type.Method<&RewardPopup::BoxRevealingItems>("_BoxRevealingItems");
    type.Method<&RewardPopup::ClosePopup>("CloseReward");
}

} // namespace Game
