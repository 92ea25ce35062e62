#include "game/screens/rewards/LevelUpPopup.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/economy/PlayerLevelManager.h"
#include "game/followers/GameManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LevelUpPopup> s_type;
} // namespace

Engine::Task<> LevelUpPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    if (const auto* reward = context.AnyUserData().As<RewardInstance>())
        m_rewardInstance = *reward;
    SetupUI(m_rewardInstance);
    m_levelUpText->UpdateShield(PlayerLevelManager::PlayerLevel() - 1);
}

Engine::Task<> LevelUpPopup::OnEnter(Flow::FlowContext& context)
{
    if (m_rewardInstance.IsNotEmpty())
    {
        Unfold().Forget();
        m_rewardUI->Reveal().Forget();
        GameManager& game = Game().m_game;
        m_phaseChanged = {
            game.OnGamePhaseChanged(), [this, &game]
            {
                if (game.CurrentState() == GamePhase::Loading)
                    ClosePopup();
            }};
    }
    else
    {
        Core::Log::Error(LogID::REWARDS, "Prize Instance Struct is invalid");
        ClosePopup();
    }
    return RIROPopup::OnEnter(context);
}

// The scene has it folded. The level rises once it can be seen.
Engine::Task<> LevelUpPopup::Unfold()
{
    constexpr float Duration = 0.5F;

    Engine::ScaleTo(*m_popupTransform, Engine::Vector3::One, Duration).SetEase(Engine::Ease::OutBack);
    co_await Engine::Delay(Duration);
    m_levelUpText->UpdateShield(PlayerLevelManager::PlayerLevel());
}

Engine::Task<> LevelUpPopup::OnExit(Flow::FlowContext& context)
{
    m_phaseChanged.Reset();
    return ARewardPopup::OnExit(context);
}

void LevelUpPopup::Describe(Engine::TypeBuilder<LevelUpPopup>& type)
{
    type.Base<ARewardPopup>();
    type.Fields<&LevelUpPopup::m_levelUpText, &LevelUpPopup::m_popupTransform>();
}

} // namespace Game
