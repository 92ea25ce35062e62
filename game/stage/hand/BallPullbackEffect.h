#pragma once

#include "game/stage/StageView.h"

namespace Game
{

struct Level;
struct PullbackShot;

// Shows around the player's ball that it can be shot, and while the player pulls back, how hard and where to.
class BallPullbackEffect : public StageView
{
public:
    enum class States
    {
        Unknown,
        Hidden,
        Visible, // Rests, ready for a finger.
        Active,  // Pulled back.
        Prod
    };
    States CurrentState() const { return m_currentState; }
    void SetState(States newState);

    void Follow(const Engine::Vector3& ball);
    void UpdateIndicator(const PullbackShot& shot, const Level& level);

    void OnWake() override;
    void OnUpdate() override;

private:
    Engine::MeshRenderer&
    AddShape(std::string_view kind, Engine::Transform& parent, std::string_view shader = "Stage/Aim");
    void AddIndicators();

    States m_currentState = States::Unknown;
    float m_animationDelta = 0; // Seconds that the resting area has grown.
    Engine::Mesh* m_square = nullptr;
    Engine::Transform* m_controlAreaStatic = nullptr;
    Engine::Transform* m_controlAreaProd = nullptr;
    Engine::Transform* m_indicators = nullptr; // All that follow:
    Engine::MeshRenderer* m_controlAreaInUse = nullptr;
    Engine::MeshRenderer* m_controlAreaNeck = nullptr;
    Engine::MeshRenderer* m_way = nullptr;
    std::array<Engine::MeshRenderer*, 5> m_controlAreaHeads{};
};

} // namespace Game
