#include "game/stage/BallsView.h"

#include "engine/objects/Transform.h"
#include "game/utils/BallHelpers.h"
#include "packages/models/Shapes.h"

#include <numbers>

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BallsView> s_view;

constexpr float Radius = PhysicsWorld::BallRadius;

void AddSphere(Mesh& mesh)
{
    std::vector<Models::Step> steps;
    for (int i = 0; i <= 14; ++i)
    {
        const float angle = std::numbers::pi_v<float> * float(i) / 14;
        steps.push_back({Radius * std::sin(angle), -Radius * std::cos(angle), {}});
    }
    Models::ModelBuilder builder;
    builder.AddSolid(Raise(Models::GroundPlan::Round(24), steps));
    builder.AddTo(mesh);
}

} // namespace

void BallsView::Follow(RIROSimulation& simulation)
{
    m_simulation = &simulation;
    Mesh& sphere = MakeMesh();
    AddSphere(sphere);
    for (int slot = 0; slot < simulation.GetMatch().MaxPlayerSlots(); ++slot)
    {
        Material& material = MakeMaterial("Stage/Ball");
        material.Set("_backgroundColor", BallHelpers::GetColorForPlayer(slot + 1));
        m_balls.push_back(&Show(Format("Ball {0}", slot + 1), sphere, material).GetGameObject());
        m_balls.back()->SetActive(false);
    }
    m_shade = &MakeMesh();
    Show("Shade", *m_shade, MakeMaterial("Stage/Shade")).m_castsShadows = false;
}

const Transform* BallsView::TransformOf(int playerIndex) const
{
    const GameObject& ball = *m_balls.at(std::size_t(playerIndex));
    return ball.ActiveSelf() ? &ball.GetTransform() : nullptr;
}

void BallsView::OnLateUpdate()
{
    if (!m_simulation)
        return;
    for (const Ball& ball : m_simulation->GetMatch().Balls())
        Update(ball, *m_balls[std::size_t(ball.BallIndex())]);
    ShadeGround();
}

void BallsView::Update(const Ball& ball, GameObject& shown)
{
    constexpr float Jump = 4; // No ball rolls so far in a frame.

    const bool isNew = !shown.ActiveSelf();
    shown.SetActive(ball.IsVisible());
    if (!ball.IsVisible())
        return;
    Transform& transform = shown.GetTransform();
    const Vector3 position = m_simulation->GetShownPosition(ball);
    const Vector3 way = position - transform.Position();
    const float length = std::hypot(way.x, way.z);
    if (!isNew && length > 1e-4F && length < Jump)
    {
        const float degrees = length / Radius * 180 / std::numbers::pi_v<float>;
        transform.SetRotation(AngleAxis(degrees, {way.z / length, 0, -way.x / length}) * transform.Rotation());
    }
    transform.SetPosition(position);
}

// Weaker below balls in the air.
void BallsView::ShadeGround()
{
    constexpr float Height = 0.04F;
    constexpr float Reach = 1.15F;

    m_shade->Clear();
    for (const GameObject* ball : m_balls)
    {
        if (!ball->ActiveSelf())
            continue;
        const Vector3 place = ball->GetTransform().Position();
        const float strength = std::clamp(1 - (place.y - Radius) / 3, 0.0F, 1.0F);
        std::array<Vertex, 4> corners;
        for (std::size_t i = 0; i < corners.size(); ++i)
        {
            const Vector2 corner{i < 2 ? -1.0F : 1.0F, i == 0 || i == 3 ? -1.0F : 1.0F};
            corners[i] = {
                .m_position = {place.x + Reach * corner.x, Height, place.z + Reach * corner.y},
                .m_colour = ToColour32({0.02F, 0.05F, 0.1F, 0.75F * strength}),
                .m_uv = corner};
        }
        m_shade->AddQuad(corners);
    }
}

} // namespace Game
