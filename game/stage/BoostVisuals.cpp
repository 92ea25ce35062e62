#include "game/stage/BoostVisuals.h"

#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/time/Clock.h"
#include "game/effects/LookAtCamera.h"
#include "packages/models/Model.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BoostVisuals> s_visuals;

float Swing(float perSecond)
{
    return std::sin(float(std::fmod(Clock::Current().Time(), 60.0)) * perSecond * 6.2832F);
}

} // namespace

void BoostVisuals::Setup(const Ball& ball)
{
    m_ball = &ball;
    m_toy = &MakeMaterial("Stage/Toy");
    for (const BoostType type : AllBoosts)
    {
        GameObject& visual = GameObject::Create(EnumToText(type), &GetTransform());
        visual.SetActive(false);
        m_visuals[type] = &visual.GetTransform();
        AddModels(type, visual.GetTransform());
    }
}

void BoostVisuals::AddModels(BoostType type, Transform& visual)
{
    switch (type)
    {
    case BoostType::Speed:
        AddModel(visual, "Speed");
        m_flame = &AddModel(visual, "Flame", {0, 0, -1.05F});
        return;
    case BoostType::Wings:
        m_leftWing = &AddModel(visual, "LeftWing", {-0.6F, 0.25F, 0});
        m_rightWing = &AddModel(visual, "RightWing", {0.6F, 0.25F, 0});
        return;
    case BoostType::Bounce:
        AddModel(visual, "Bounce");
        return;
    case BoostType::None:
    case BoostType::MAX:
        return;
    }
}

Transform& BoostVisuals::AddModel(Transform& parent, std::string_view name, const Vector3& place)
{
    const auto* model = LoadResource<Models::Model>("Models/Boosts/" + std::string(name));
    if (!model)
        throw std::runtime_error("There is no model of a boost's " + std::string(name));
    Transform& object = Show(std::string(name), model->GetMesh(), *m_toy).GetTransform();
    object.SetParent(&parent, Transform::Keep::Local);
    object.SetLocalPosition(place);
    return object;
}

void BoostVisuals::SetBoost(BoostType type)
{
    m_activeBoost = type;
    for (const BoostType other : AllBoosts)
        m_visuals[other]->GetGameObject().SetActive(other == type);
}

void BoostVisuals::OnLateUpdate()
{
    switch (m_activeBoost)
    {
    case BoostType::Speed:
        return AnimateSpeed();
    case BoostType::Wings:
        return AnimateWings();
    case BoostType::Bounce:
        return AnimateBounce();
    case BoostType::None:
    case BoostType::MAX:
        return;
    }
}

// At rest it shows the player its front.
void BoostVisuals::AnimateSpeed()
{
    m_flame->GetGameObject().SetActive(m_ball->m_isMoving);
    m_flame->SetLocalScale({1, 1, 1 + 0.3F * Swing(11)});
    Face(m_ball->m_isMoving ? m_ball->Body().m_velocity : WayToViewer(GetTransform().Position()));
}

void BoostVisuals::AnimateWings()
{
    if (m_ball->m_isMoving)
        Face(m_ball->Body().m_velocity);
    const float degrees = m_ball->m_isMoving ? 35 * Swing(5) : 10 * Swing(0.8F);
    m_rightWing->SetLocalRotation(AngleAxis(degrees, Vector3::Forward));
    m_leftWing->SetLocalRotation(AngleAxis(-degrees, Vector3::Forward));
}

// The rings swing when the ball hits something.
void BoostVisuals::AnimateBounce()
{
    if (std::exchange(m_bouncesSeen, m_ball->m_totalBounces) != m_ball->m_totalBounces)
        m_wobble.Hit();
    const float size = m_wobble.Advance();
    m_visuals[BoostType::Bounce]->SetLocalScale({size, size, size});
}

void BoostVisuals::Face(const Vector3& direction)
{
    const Vector3 ahead{direction.x, 0, direction.z};
    if (Length(ahead) > 1e-5F)
        GetTransform().SetRotation(LookRotation(ahead));
}

} // namespace Game
