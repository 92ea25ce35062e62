#pragma once

#include "game/match/Ball.h"
#include "game/stage/StageView.h"
#include "game/stage/Wobble.h"

namespace Game
{

// What an armed boost adds to the look of its ball: a jet, wings, or rubber rings.
class BoostVisuals : public StageView
{
public:
    // Once. The ball has to outlive it.
    void Setup(const Ball& ball);

    void SetBoost(BoostType type);

    void OnLateUpdate() override;

private:
    void AddModels(BoostType type, Engine::Transform& visual);
    Engine::Transform& AddModel(Engine::Transform& parent, std::string_view name, const Engine::Vector3& place = {});
    void AnimateSpeed();
    void AnimateWings();
    void AnimateBounce();
    void Face(const Engine::Vector3& direction);

    const Ball* m_ball = nullptr;
    Engine::Material* m_toy = nullptr;
    BoostType m_activeBoost = BoostType::None;
    PerBoost<Engine::Transform*> m_visuals;
    Engine::Transform* m_flame = nullptr;
    Engine::Transform* m_leftWing = nullptr;
    Engine::Transform* m_rightWing = nullptr;
    int m_bouncesSeen = 0;
    Wobble m_wobble{0.4F};
};

} // namespace Game
