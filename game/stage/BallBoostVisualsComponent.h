#pragma once

#include "engine/async/Task.h"
#include "game/customization/VisualDatabases.h"
#include "game/stage/StageView.h"

namespace Game
{

class Ball;
class VisualDataManager;
struct RIROPlayer;

// The drawn side of a ball, in a match or in a menu: it wears what its player has equipped, and rolls. It belongs on an
// object that goes where the ball is and never turns.
class BallBoostVisualsComponent : public StageView
{
public:
    // Once. The place in the match gives the default ball its colour. The items' data has to outlive it.
    void Setup(int playerIndex, const VisualDataManager& visualData);
    // It rolls as that ball does, which has to outlive it. Until it rolls, and without one, its face
    // is to the viewer.
    void Follow(const Ball& ball) { m_ball = &ball; }

    // What is loaded already stays.
    Engine::Task<> RefreshVisuals(RIROPlayer player);

    const BallVisualDefinition& GetBallVisuals(const RIROPlayer& player) const;
    const BallTrailVisualDefinition& GetBallTrailVisuals(const RIROPlayer& player) const;
    // Of the player's place in the match, on the default ball alone.
    Engine::Colour GetColour(const RIROPlayer& player) const;
    void LoadColor(const Engine::Colour& colour);

    // The animators of a ball's own model know the armed boost by their parameter "State", and "IsMoving" from a shot
    // on until the ball rests.
    void SetBoost(BoostType type);

    void OnEnable() override { m_hasRolled = false; }
    void OnUpdate() override;

private:
    Engine::Task<> LoadModel(const BallVisualDefinition& visuals);
    Engine::Task<> LoadTextures(const BallVisualDefinition& visuals);
    Engine::Task<> LoadTrail(const BallTrailVisualDefinition& visuals);
    void ShowModel(const Engine::GameObject* prefab);
    void TellModel() const;
    void UseMaterial(Engine::Material& material);

    int m_playerIndex = 0;
    const VisualDataManager* m_visualData = nullptr;
    const Ball* m_ball = nullptr;
    BoostType m_boost = BoostType::None;
    bool m_isMoving = false;
    Engine::MeshRenderer* m_ballRenderer = nullptr; // The default model.
    Engine::Ref<Engine::Material> m_defaultMaterial;
    Engine::Ref<Engine::GameObject> m_ballModelOverride;
    Engine::Ref<Engine::Transform> m_rotationTransform; // What rolls.
    Engine::Ref<Engine::GameObject> m_trail;
    std::int32_t m_currentModelHash = 0;
    std::int32_t m_currentMaterialHash = 0;
    std::int32_t m_currentTextureHash = 0;
    std::int32_t m_currentTrailHash = 0;
    Engine::Vector3 m_velocityPrevious;
    bool m_hasRolled = false;
};

} // namespace Game
