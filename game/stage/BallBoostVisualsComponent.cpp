#include "game/stage/BallBoostVisualsComponent.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "game/customization/VisualDataManager.h"
#include "game/match/Ball.h"
#include "game/online/RIROPlayer.h"
#include "game/utils/BallHelpers.h"
#include "game/utils/LogID.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"
#include "packages/core/logging/Log.h"

#include <numbers>

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BallBoostVisualsComponent> s_component;

constexpr PropertyName BackgroundColour = "_backgroundColor";
constexpr PropertyName OverlayImage = "_overlayImage";

template<class Definition>
const Definition& Find(const VisualDatabase<Definition>& database, std::int32_t id, std::string_view warning)
{
    if (id < 0)
        return database.Default();
    if (const Definition* definition = database.GetFromID(id))
        return *definition;
    Core::Log::Warning(LogID::CUSTOMIZATION, warning, id);
    return database.Default();
}

} // namespace

void BallBoostVisualsComponent::Setup(
    const Ball& ball, const VisualDataManager& visualData, MeshRenderer& model, Transform& trailContainer)
{
    m_ball = &ball;
    m_visualData = &visualData;
    m_ballRenderer = &model;
    m_ballTrailContainer = &trailContainer;
    m_defaultMaterial = model.SharedMaterial();
}

// ---- What the player wears -----------------------------------------------------------------------------------------

const BallVisualDefinition& BallBoostVisualsComponent::GetBallVisuals(const RIROPlayer& player) const
{
    return Find(m_visualData->Get<BallVisualDatabase>(), player.m_ballId, "Ball Visuals for ID-{0} is NULL");
}

const BallTrailVisualDefinition& BallBoostVisualsComponent::GetBallTrailVisuals(const RIROPlayer& player) const
{
    return Find(m_visualData->Get<BallTrailVisualDatabase>(), player.m_ballTrailId, "Trail Visuals for ID-{0} is NULL");
}

Colour BallBoostVisualsComponent::GetColour(const RIROPlayer& player) const
{
    const bool isDefault = &GetBallVisuals(player) == &m_visualData->Get<BallVisualDatabase>().Default();
    return isDefault ? BallHelpers::GetColorForPlayer(m_ball->BallIndex() + 1) : Colour();
}

void BallBoostVisualsComponent::LoadColor(const Colour& colour)
{
    Material& material = m_ballRenderer->OwnMaterial();
    material.Set(Material::MainColour, colour);
    material.Set(BackgroundColour, colour);
}

Task<> BallBoostVisualsComponent::RefreshVisuals(RIROPlayer player)
{
    co_await LoadTextures(GetBallVisuals(player));
    LoadColor(GetColour(player));
    co_await LoadTrail(GetBallTrailVisuals(player));
}

Task<> BallBoostVisualsComponent::LoadTextures(const BallVisualDefinition& visuals)
{
    AssetBundles::BundleResourceFieldScope scope;
    const std::int32_t materialHash = visuals.m_materialResource.GetHashCode();
    if (!visuals.m_materialResource.IsValid() && m_currentMaterialHash != materialHash)
    {
        UseMaterial(*m_defaultMaterial);
        m_currentMaterialHash = materialHash;
    }
    else if (m_currentMaterialHash != materialHash)
        scope.AddBundleResourceField(
            visuals.m_materialResource,
            [this, materialHash](Material* material)
            {
                if (!material)
                    return;
                UseMaterial(*material);
                m_currentMaterialHash = materialHash;
            });
    const std::int32_t textureHash = visuals.m_imageResource.GetHashCode();
    if (m_currentTextureHash != textureHash)
        scope.AddBundleResourceField(
            visuals.m_imageResource,
            [this, textureHash](Texture* image)
            {
                m_ballRenderer->OwnMaterial().Set(OverlayImage, image);
                m_currentTextureHash = textureHash;
            });
    co_await scope.LoadPendingBundleResourceFields();
}

// The colour and overlay image are this ball's own.
void BallBoostVisualsComponent::UseMaterial(Material& material)
{
    Texture* overlay = m_ballRenderer->SharedMaterial()->GetTexture(OverlayImage);
    m_ballRenderer->SetMaterial(&material);
    m_ballRenderer->OwnMaterial().Set(OverlayImage, overlay);
}

Task<> BallBoostVisualsComponent::LoadTrail(const BallTrailVisualDefinition& visuals)
{
    const std::int32_t hash = visuals.m_prefabResource.GetHashCode();
    if (hash == m_currentTrailHash || !visuals.m_prefabResource.IsValid())
        co_return;
    AssetBundles::BundleResourceFieldScope scope;
    scope.AddBundleResourceField(
        visuals.m_prefabResource,
        [this, hash](GameObject* trail)
        {
            if (m_trail)
                Destroy(m_trail.Get());
            if (!trail)
                return;
            m_trail = &Instantiate(*trail, m_ballTrailContainer);
            m_trail->GetTransform().SetLocalPosition({});
            m_currentTrailHash = hash;
        });
    co_await scope.LoadPendingBundleResourceFields();
}

// ---- Rolling -------------------------------------------------------------------------------------------------------

void BallBoostVisualsComponent::OnUpdate()
{
    constexpr float Dist2Degrees = 180 / std::numbers::pi_v<float> / PhysicsWorld::BallRadius;

    if (!m_ball)
        return;
    const Vector3 velocity = m_ball->Body().m_velocity;
    const Vector3 change = velocity - m_velocityPrevious;
    if (Dot(change, change) < 1e-10F)
        return;
    m_velocityPrevious = velocity;
    const float speed = Length(velocity);
    if (speed <= 0)
        return;
    const Vector3 axis = Normalised(Vector3{velocity.z, 0, -velocity.x});
    Transform& model = m_ballRenderer->GetTransform();
    model.SetRotation(AngleAxis(speed * Clock::Current().DeltaTime() * Dist2Degrees, axis) * model.Rotation());
}

} // namespace Game
