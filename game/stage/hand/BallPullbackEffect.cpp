#include "game/stage/hand/BallPullbackEffect.h"

#include "engine/animation/AnimationCurve.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "game/stage/hand/BallLocalInput.h"
#include "game/utils/BallHelpers.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BallPullbackEffect> s_effect;

constexpr float Height = 0.06F;
constexpr int AboveTheShade = -1;
constexpr float AreaRadius = 1.9F;
constexpr float FingerRadius = 0.9F;

// It grows a little too far and comes back.
constexpr float AnimationTime = 0.3F;
const AnimationCurve AnimationOfSize{{0, 0, 0, 4}, {0.65F, 1.12F, 0, 0}, {1, 1, 0, 0}};

// Ahead of the ball: the arrow's heads, and then the way as far as it is free.
constexpr float FirstHead = 2.1F;
constexpr float HeadLength = 1.15F;
constexpr float LongestWay = 16;

constexpr Colour Weak{1, 0.87F, 0.25F, 1};
constexpr Colour Strong{1, 0.28F, 0.2F, 1};
constexpr PropertyName Lit = "_Lit";

// Between two places on the way ahead.
void Span(Transform& shape, float width, float from, float to)
{
    shape.SetLocalPosition({0, 0, (from + to) / 2});
    shape.SetLocalScale({width, 1, std::max(to - from, 0.0F) / 2});
}

float FindFreeWay(const Level& level, const Vector3& ball, const Vector3& direction)
{
    constexpr float Furthest = 100;
    const auto hit = level.m_collision->RayCast(ball, direction, Furthest, SolidLayers);
    return (hit ? hit->m_distance : Furthest) - PhysicsWorld::BallRadius;
}

} // namespace

void BallPullbackEffect::OnWake()
{
    m_square = &MakeSquare();
    MeshRenderer& ring = AddShape("Ring", GetTransform());
    ring.SharedMaterial()->Set(Material::MainColour, BallHelpers::OwnColour);
    m_controlAreaStatic = &ring.GetTransform();
    m_controlAreaProd = &AddShape("Disc", GetTransform()).GetTransform();
    m_controlAreaProd->SetLocalScale({AreaRadius, 1, AreaRadius});
    AddIndicators();
    SetState(States::Hidden);
}

void BallPullbackEffect::AddIndicators()
{
    m_indicators = &GameObject::Create("Indicators", &GetTransform()).GetTransform();
    m_controlAreaNeck = &AddShape("Neck", *m_indicators, "Stage/Pull");
    m_controlAreaInUse = &AddShape("Disc", *m_indicators, "Stage/Pull");
    m_controlAreaInUse->GetTransform().SetLocalScale({FingerRadius, 1, FingerRadius});
    m_way = &AddShape("Way", *m_indicators);
    float place = FirstHead;
    for (MeshRenderer*& head : m_controlAreaHeads)
    {
        head = &AddShape("Head", *m_indicators);
        head->GetTransform().SetLocalPosition({0, 0, place});
        head->GetTransform().SetLocalScale({1, 1, 0.8F});
        place += HeadLength;
    }
}

MeshRenderer& BallPullbackEffect::AddShape(std::string_view kind, Transform& parent, std::string_view shader)
{
    Material& material = MakeMaterial(shader);
    material.SetKeyword(kind, true);
    MeshRenderer& shape = Show(std::string(kind), *m_square, material);
    shape.m_castsShadows = false;
    shape.m_sortingOrder = AboveTheShade;
    shape.GetTransform().SetParent(&parent, Transform::Keep::Local);
    return shape;
}

void BallPullbackEffect::SetState(States newState)
{
    if (std::exchange(m_currentState, newState) == newState)
        return;
    m_controlAreaStatic->GetGameObject().SetActive(newState == States::Visible);
    m_controlAreaProd->GetGameObject().SetActive(newState == States::Prod);
    m_indicators->GetGameObject().SetActive(newState == States::Active);
}

// The resting area grows in. Hidden for a moment only, it doesn't start anew.
void BallPullbackEffect::OnUpdate()
{
    const float step = Clock::Current().DeltaTime();
    if (m_currentState == States::Visible)
        m_animationDelta = std::min(m_animationDelta + step, AnimationTime);
    else if (m_currentState == States::Hidden)
        m_animationDelta = std::max(m_animationDelta - step, 0.0F);
    const float size = AreaRadius * AnimationOfSize.Evaluate(m_animationDelta / AnimationTime);
    m_controlAreaStatic->SetLocalScale({size, 1, size});
}

void BallPullbackEffect::Follow(const Vector3& ball)
{
    GetTransform().SetPosition({ball.x, Height, ball.z});
}

void BallPullbackEffect::UpdateIndicator(const PullbackShot& shot, const Level& level)
{
    if (shot.m_direction == Vector3())
        return;
    m_indicators->SetLocalRotation(LookRotation(shot.m_direction));

    const Colour colour = Lerp(Weak, Strong, shot.m_distance);
    const float finger = PullbackShot::CancelDistance + shot.m_distance * PullbackShot::MaxDistance;
    m_controlAreaInUse->GetTransform().SetLocalPosition({0, 0, -finger});
    m_controlAreaInUse->SharedMaterial()->Set(Material::MainColour, colour);
    Span(m_controlAreaNeck->GetTransform(), 0.6F, FingerRadius - finger, -1.5F * PhysicsWorld::BallRadius);
    m_controlAreaNeck->SharedMaterial()->Set(Material::MainColour, colour);

    const float heads = float(m_controlAreaHeads.size());
    for (std::size_t i = 0; i < m_controlAreaHeads.size(); ++i)
    {
        Material& material = *m_controlAreaHeads[i]->SharedMaterial();
        material.Set(Lit, std::clamp(shot.m_distance * heads - float(i), 0.0F, 1.0F));
        material.Set(Material::MainColour, Lerp(Weak, Strong, float(i) / heads));
    }
    const Vector3 ball = GetTransform().Position() + (PhysicsWorld::BallRadius - Height) * Vector3::Up;
    const float start = FirstHead + heads * HeadLength;
    const float free = FindFreeWay(level, ball, shot.m_direction);
    Span(m_way->GetTransform(), 0.5F, start, std::min(start + shot.m_distance * LongestWay, free));
}

} // namespace Game
