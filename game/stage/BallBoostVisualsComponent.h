#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/Renderer.h"
#include "game/customization/VisualDatabases.h"

namespace Game
{

class Ball;
class VisualDataManager;
struct RIROPlayer;

// The drawn side of a ball: it wears what its player has equipped, and rolls. The match knows nothing of it.
class BallBoostVisualsComponent : public Engine::Component
{
public:
    // Once. The ball and the items' data have to outlive it.
    void Setup(
        const Ball& ball, const VisualDataManager& visualData, Engine::MeshRenderer& model,
        Engine::Transform& trailContainer);

    // What is loaded already stays.
    Engine::Task<> RefreshVisuals(RIROPlayer player);

    const BallVisualDefinition& GetBallVisuals(const RIROPlayer& player) const;
    const BallTrailVisualDefinition& GetBallTrailVisuals(const RIROPlayer& player) const;
    // Of the player's place in the match, on the default ball alone.
    Engine::Colour GetColour(const RIROPlayer& player) const;
    void LoadColor(const Engine::Colour& colour);

    void OnUpdate() override;

private:
    Engine::Task<> LoadTextures(const BallVisualDefinition& visuals);
    Engine::Task<> LoadTrail(const BallTrailVisualDefinition& visuals);
    void UseMaterial(Engine::Material& material);

    const Ball* m_ball = nullptr;
    const VisualDataManager* m_visualData = nullptr;
    Engine::MeshRenderer* m_ballRenderer = nullptr;
    Engine::Transform* m_ballTrailContainer = nullptr;
    Engine::Ref<Engine::Material> m_defaultMaterial;
    Engine::Ref<Engine::GameObject> m_trail;
    std::int32_t m_currentMaterialHash = 0;
    std::int32_t m_currentTextureHash = 0;
    std::int32_t m_currentTrailHash = 0;
    Engine::Vector3 m_velocityPrevious;
};

} // namespace Game
