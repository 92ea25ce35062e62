#include "game/stage/BallsView.h"

#include "engine/objects/Transform.h"
#include "game/online/RIROPlayerManager.h"
#include "game/stage/BallBoostVisualsComponent.h"
#include "game/stage/BoostVisuals.h"
#include "game/utils/BallHelpers.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BallsView> s_view;

constexpr float Radius = PhysicsWorld::BallRadius;
constexpr float ShadeHeight = 0.04F;
constexpr float OwnMarkRadius = 1.25F;
constexpr int BelowTheShade = -1;

} // namespace

void BallsView::Follow(
    RIROSimulation& simulation, const RIROPlayerManager& players, const VisualDataManager& visualData)
{
    m_simulation = &simulation;
    m_players = &players;
    for (const Ball& ball : simulation.GetMatch().Balls())
        AddBall(ball, visualData);
    m_shade = &MakeMesh();
    Show("Shade", *m_shade, MakeMaterial("Stage/Shade")).m_castsShadows = false;
    AddOwnMark();
}

// By which players find their own ball at a glance, also while it rolls.
void BallsView::AddOwnMark()
{
    Material& material = MakeMaterial("Stage/Aim");
    material.SetKeyword("Disc", true);
    material.Set(Material::MainColour, BallHelpers::OwnColour);
    MeshRenderer& mark = Show("Own", MakeSquare(), material);
    mark.m_castsShadows = false;
    mark.m_sortingOrder = BelowTheShade;
    mark.GetTransform().SetLocalScale({OwnMarkRadius, 1, OwnMarkRadius});
    m_ownMark = &mark.GetTransform();
}

void BallsView::AddBall(const Ball& ball, const VisualDataManager& visualData)
{
    GameObject& object = GameObject::Create(Format("Ball {0}", ball.BallIndex() + 1), &GetTransform());
    auto& visuals = object.AddComponent<BallBoostVisualsComponent>();
    visuals.Setup(ball.BallIndex(), visualData);
    visuals.Follow(ball);
    auto& boost = GameObject::Create("Boost", &object.GetTransform()).AddComponent<BoostVisuals>();
    boost.Setup(ball);
    object.SetActive(false);
    m_balls.push_back({&object, &visuals, &boost});
}

const Transform& BallsView::TransformOf(int playerIndex) const
{
    return m_balls.at(std::size_t(playerIndex)).m_object->GetTransform();
}

void BallsView::ShowBoost(const Ball& ball)
{
    const ShownBall& shown = m_balls.at(std::size_t(ball.BallIndex()));
    shown.m_boost->SetBoost(ball.m_currentBoost);
    shown.m_visuals->SetBoost(ball.m_currentBoost);
}

void BallsView::OnLateUpdate()
{
    if (!m_simulation)
        return;
    for (const Ball& ball : m_simulation->GetMatch().Balls())
        Update(ball, m_balls[std::size_t(ball.BallIndex())]);
    ShadeGround();
    const Ball* own = m_simulation->LocalBall();
    m_ownMark->GetGameObject().SetActive(m_isShown && own && own->IsVisible());
    if (!own)
        return;
    const Vector3 place = TransformOf(own->BallIndex()).Position();
    m_ownMark->SetPosition({place.x, ShadeHeight, place.z});
}

void BallsView::Update(const Ball& ball, ShownBall& shown)
{
    if (ball.IsVisible())
        shown.m_object->GetTransform().SetPosition(m_simulation->GetShownPosition(ball));
    shown.m_object->SetActive(m_isShown && ball.IsVisible());
    const RIROPlayer* player = m_players->GetPlayerByPlayerIndex(ball.BallIndex());
    if (!player || !ball.IsVisible())
        return;
    const std::pair cosmetics{player->m_ballId, player->m_ballTrailId};
    if (std::exchange(shown.m_cosmetics, cosmetics) != cosmetics)
        shown.m_visuals->RefreshVisuals(*player).Forget();
}

// Weaker below balls in the air.
void BallsView::ShadeGround()
{
    constexpr float Reach = 1.15F;

    m_shade->Clear();
    for (const ShownBall& ball : m_balls)
    {
        if (!ball.m_object->ActiveSelf())
            continue;
        const Vector3 place = ball.m_object->GetTransform().Position();
        const float strength = std::clamp(1 - (place.y - Radius) / 3, 0.0F, 1.0F);
        std::array<Vertex, 4> corners;
        for (std::size_t i = 0; i < corners.size(); ++i)
        {
            const Vector2 corner{i < 2 ? -1.0F : 1.0F, i == 0 || i == 3 ? -1.0F : 1.0F};
            corners[i] = {
                .m_position = {place.x + Reach * corner.x, ShadeHeight, place.z + Reach * corner.y},
                .m_colour = ToColour32({0.02F, 0.05F, 0.1F, 0.75F * strength}),
                .m_uv = corner};
        }
        m_shade->AddQuad(corners);
    }
}

} // namespace Game
