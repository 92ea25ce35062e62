#pragma once

#include "game/interface/widgets/LevelUI.h"
#include "game/screens/rewards/ARewardPopup.h"

namespace Game
{

// Celebrates the player's new level, and shows what the levels have brought.
class LevelUpPopup : public ARewardPopup
{
public:
    // With a RewardInstance.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    Engine::Task<> OnExit(Flow::FlowContext& context) override;
    void OnDestroy() override { m_phaseChanged.Reset(); }

    static void Describe(Engine::TypeBuilder<LevelUpPopup>& type);

private:
    Engine::Task<> Unfold();

    Engine::Ref<LevelShieldUI> m_levelUpText;
    Engine::Ref<Engine::Transform> m_popupTransform;

    RewardInstance m_rewardInstance;
    Engine::Subscription<> m_phaseChanged;
};

} // namespace Game
