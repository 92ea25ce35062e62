#include "game/screens/menu/MainMenuBackground.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/followers/IMatchStage.h"
#include "game/screens/flow/RIROFlowManager.h"
#include "game/utils/BallHelpers.h"
#include "game/world/LevelGroup.h"
#include "packages/models/Shapes.h"

namespace Game
{

using namespace Engine;

namespace
{
const RegisteredType<MainMenuBackground> s_type;
} // namespace

Task<> MainMenuBackground::OnPush(Flow::FlowContext& context)
{
    constexpr float Ahead = 9; // So that the camera has room behind it.

    IMatchStage& stage = dynamic_cast<RIROFlowManager&>(context.Manager()).Game().m_stage;
    while (FindObject<LevelGroup>()) // The last match's still goes.
        co_await NextFrame();
    const Task<> environment = stage.LoadScene(m_environment);
    const Task<> course = stage.LoadScene(m_level);
    co_await environment;
    co_await course;
    stage.ShowNode({m_environment, m_level, m_node});

    const Level& level = FindObject<LevelGroup>()->ActiveLevel()->Record();
    const Vector3 start = level.m_startPositions[3];
    m_way = Normalised(Vector3{level.m_goal.x - start.x, 0, level.m_goal.z - start.z});
    m_ball = start + Ahead * m_way;
    PlaceBall(m_ball);
    m_matchCamera = Camera::Main();
    if (m_matchCamera)
        m_matchCamera->SetEnabled(false);
    m_camera = &GameObject::Create("Camera", &GetTransform()).AddComponent<Camera>();
    m_camera->m_isMain = true;
    m_camera->m_fieldOfView = 45;
    OnUpdate();
}

void MainMenuBackground::PlaceBall(const Vector3& place)
{
    Mesh& sphere = MakeMesh();
    Models::ModelBuilder builder;
    builder.AddSolid(Raise(Models::GroundPlan::Round(32), Models::Sphere(PhysicsWorld::BallRadius, 18, {})));
    builder.AddTo(sphere);
    Material& material = MakeMaterial("Stage/Ball");
    const Colour colour = BallHelpers::GetColorForPlayer(m_ballPlayerIndex);
    material.Set(Material::MainColour, colour);
    material.Set("_backgroundColor", colour);
    Show("Ball", sphere, material).GetTransform().SetPosition({place.x, PhysicsWorld::BallRadius, place.z});
}

Task<> MainMenuBackground::OnPop(Flow::FlowContext& context)
{
    if (m_matchCamera)
        m_matchCamera->SetEnabled(true);
    IMatchStage& stage = dynamic_cast<RIROFlowManager&>(context.Manager()).Game().m_stage;
    const Task<> level = stage.UnloadScene(m_level);
    const Task<> environment = stage.UnloadScene(m_environment);
    co_await level;
    co_await environment;
}

void MainMenuBackground::OnUpdate()
{
    constexpr float Period = 24;
    constexpr float Widest = 0.35F; // In radians.
    constexpr float Distance = 13;
    constexpr float Height = 4.5F;

    if (!m_camera)
        return;
    const float phase = float(std::fmod(Clock::Current().UnscaledTime(), Period)) / Period;
    const float turn = Widest * std::sin(2 * std::numbers::pi_v<float> * phase) + 0.3F;
    const Vector3 back{
        -m_way.x * std::cos(turn) + m_way.z * std::sin(turn), 0, -m_way.z * std::cos(turn) - m_way.x * std::sin(turn)};
    const Vector3 eye = m_ball + Distance * back + Height * Vector3::Up;
    m_camera->GetTransform().SetPosition(eye);
    m_camera->GetTransform().SetRotation(LookRotation(m_ball - eye));
}

void MainMenuBackground::Describe(TypeBuilder<MainMenuBackground>& type)
{
    type.Base<Component>();
    type.Field<&MainMenuBackground::m_environment>("m_environment");
    type.Field<&MainMenuBackground::m_level>("m_level");
    type.Field<&MainMenuBackground::m_node>("m_node");
    type.Field<&MainMenuBackground::m_ballPlayerIndex>("m_ballPlayerIndex");
}

} // namespace Game
