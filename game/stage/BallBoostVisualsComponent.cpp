#include "game/stage/BallBoostVisualsComponent.h"

#include "engine/animation/Animator.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/time/Clock.h"
#include "game/customization/VisualDataManager.h"
#include "game/effects/LookAtCamera.h"
#include "game/match/Ball.h"
#include "game/online/RIROPlayer.h"
#include "game/utils/BallHelpers.h"
#include "game/utils/LogID.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"
#include "packages/core/logging/Log.h"
#include "packages/models/Model.h"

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

// The part of a cosmetic model that rolls. The rest stays upright.
Transform* FindRollingPart(const GameObject& model)
{
    static constexpr std::string_view PartName = "ball_main";
    const auto findBelow = [](const Transform* parent) -> Transform*
    {
        for (Transform* child : parent ? parent->Children() : std::span<Transform* const>())
            if (child->Name() == PartName)
                return child;
        return nullptr;
    };
    return findBelow(findBelow(&model.GetTransform()));
}

} // namespace

void BallBoostVisualsComponent::Setup(int playerIndex, const VisualDataManager& visualData)
{
    m_playerIndex = playerIndex;
    m_visualData = &visualData;
    const auto* sphere = LoadResource<Models::Model>("Models/Ball");
    if (!sphere)
        throw std::runtime_error("There is no model of a ball");
    m_ballRenderer = &Show("Model", sphere->GetMesh(), MakeMaterial("Stage/Ball"));
    m_rotationTransform = &m_ballRenderer->GetTransform();
    m_defaultMaterial = m_ballRenderer->SharedMaterial();
    LoadColor(BallHelpers::GetColorForPlayer(playerIndex + 1));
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
    return isDefault ? BallHelpers::GetColorForPlayer(m_playerIndex + 1) : Colour();
}

void BallBoostVisualsComponent::LoadColor(const Colour& colour)
{
    Material& material = m_ballRenderer->OwnMaterial();
    material.Set(Material::MainColour, colour);
    material.Set(BackgroundColour, colour);
}

Task<> BallBoostVisualsComponent::RefreshVisuals(RIROPlayer player)
{
    co_await LoadModel(GetBallVisuals(player));
    co_await LoadTextures(GetBallVisuals(player));
    if (!m_ball)
        m_rotationTransform->SetLocalRotation(GetBallVisuals(player).m_menuLookRotation);
    LoadColor(GetColour(player));
    co_await LoadTrail(GetBallTrailVisuals(player));
}

Task<> BallBoostVisualsComponent::LoadModel(const BallVisualDefinition& visuals)
{
    const std::int32_t hash = visuals.m_prefabResource.GetHashCode();
    if (std::exchange(m_currentModelHash, hash) == hash)
        co_return;
    AssetBundles::BundleResourceFieldScope scope;
    scope.AddBundleResourceField(visuals.m_prefabResource, [this](GameObject* prefab) { ShowModel(prefab); });
    co_await scope.LoadPendingBundleResourceFields();
}

void BallBoostVisualsComponent::ShowModel(const GameObject* prefab)
{
    if (m_ballModelOverride)
        Destroy(m_ballModelOverride.Get());
    m_ballModelOverride = prefab ? &Instantiate(*prefab, &GetTransform()) : nullptr;
    m_ballRenderer->GetGameObject().SetActive(!prefab);
    Transform* rollingPart = m_ballModelOverride ? FindRollingPart(*m_ballModelOverride) : nullptr;
    m_rotationTransform = rollingPart ? rollingPart : &m_ballRenderer->GetTransform();
    TellModel();
}

void BallBoostVisualsComponent::SetBoost(BoostType type)
{
    m_boost = type;
    TellModel();
}

void BallBoostVisualsComponent::TellModel() const
{
    if (!m_ballModelOverride)
        return;
    for (Animator* animator : m_ballModelOverride->GetComponentsInChildren<Animator>(true))
    {
        animator->SetInteger("State", int(m_boost));
        animator->SetBool("IsMoving", m_isMoving);
    }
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
            m_trail = &Instantiate(*trail, &GetTransform());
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
    if (std::exchange(m_isMoving, m_ball->m_isMoving) != m_ball->m_isMoving)
        TellModel();
    const Vector3 velocity = m_ball->Body().m_velocity;
    m_hasRolled = m_hasRolled || Dot(velocity, velocity) > 0;
    if (!m_hasRolled)
        m_rotationTransform->SetRotation(LookRotation(-WayToViewer(GetTransform().Position())));
    const Vector3 change = velocity - m_velocityPrevious;
    if (Dot(change, change) < 1e-10F)
        return;
    m_velocityPrevious = velocity;
    const float speed = Length(velocity);
    if (speed <= 0)
        return;
    const Vector3 axis = Normalised(Vector3{velocity.z, 0, -velocity.x});
    const Quaternion turn = AngleAxis(speed * Clock::Current().DeltaTime() * Dist2Degrees, axis);
    m_rotationTransform->SetRotation(Normalised(turn * m_rotationTransform->Rotation()));
}

} // namespace Game
