#include "game/screens/menu/MainMenuBackground.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/followers/IMatchStage.h"
#include "game/interface/RIROFlowManager.h"
#include "game/online/PlayerCosmetics.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/stage/BallBoostVisualsComponent.h"
#include "game/stage/GoalFlag.h"
#include "game/stage/camera/FieldOfView.h"
#include "game/utils/BallHelpers.h"
#include "game/world/LevelGroup.h"

namespace Game
{

using namespace Engine;

namespace
{
const RegisteredType<MainMenuBackground> s_type;
} // namespace

Task<> MainMenuBackground::OnPush(Flow::FlowContext& context)
{
    m_game = &dynamic_cast<RIROFlowManager&>(context.Manager()).Game();
    if (!m_game->m_realtime.Layer().HasJoinedRoom()) // It may still tell of its players.
        m_game->m_players.ClearPlayers();
    co_await ShowCourse();
    AddBall();
    AddFlag();
    OpenCamera();
    MoveCamera();
    co_await RefreshVisualsAsync(false);
}

Task<> MainMenuBackground::OnPop(Flow::FlowContext& /*context*/)
{
    WakeMatchCamera();
    const Task<> level = m_game->m_stage.UnloadScene(m_level);
    const Task<> environment = m_game->m_stage.UnloadScene(m_environment);
    co_await level;
    co_await environment;
}

// ---- The place -----------------------------------------------------------------------------------------------------

Task<> MainMenuBackground::ShowCourse() const
{
    while (FindObject<LevelGroup>()) // The last match's still goes.
        co_await NextFrame();
    const Task<> environment = m_game->m_stage.LoadScene(m_environment);
    const Task<> course = m_game->m_stage.LoadScene(m_level);
    co_await environment;
    co_await course;
    m_game->m_stage.ShowNode({m_environment, m_level, m_node});
}

void MainMenuBackground::OnUpdate()
{
    if (m_camera) // Otherwise all of it is still to come.
    {
        MoveCamera();
        MoveBall();
    }
}

void MainMenuBackground::MoveCamera() const
{
    constexpr float Period = 24;
    constexpr float Widest = 9; // In degrees.
    constexpr float FieldOfView = 45;
    constexpr float WidestShape = 9.0F / 16; // On narrower screens it is wider, so that the ball keeps its share.

    const float phase = float(std::fmod(Clock::Current().UnscaledTime(), Period)) / Period;
    const Quaternion sway = AngleAxis(Widest * std::sin(2 * std::numbers::pi_v<float> * phase), Vector3::Up);
    const Vector3 eye = m_ballPlace + sway * (m_eye - m_ballPlace);
    const Vector3 target = m_ballPlace + sway * (m_lookAt - m_ballPlace);
    m_camera->GetTransform().SetPosition(eye);
    m_camera->GetTransform().SetRotation(LookRotation(target - eye));
    m_camera->m_fieldOfView = FieldOfViewFor(*m_camera, FieldOfView, WidestShape);
}

// ---- What is the player's own --------------------------------------------------------------------------------------

void MainMenuBackground::AddBall()
{
    GameObject& object = GameObject::Create("Ball", &GetTransform());
    object.GetTransform().SetPosition(m_ballPlace);
    m_ball = &object.AddComponent<BallBoostVisualsComponent>();
    m_ball->Setup(m_ballPlayerIndex - 1, m_game->m_visuals);
}

// A somersault, and a little bounce after it.
void MainMenuBackground::MoveBall() const
{
    constexpr float Period = 7;
    constexpr float Jump = 0.7F;
    constexpr float JumpHeight = 0.9F;
    constexpr float Bounce = 0.3F;
    constexpr float BounceHeight = 0.12F;

    const float time = float(std::fmod(Clock::Current().UnscaledTime(), Period)) - (Period - Jump - Bounce);
    const float jump = std::clamp(time / Jump, 0.0F, 1.0F);
    const float bounce = std::clamp((time - Jump) / Bounce, 0.0F, 1.0F);
    const float height = 4 * (JumpHeight * jump * (1 - jump) + BounceHeight * bounce * (1 - bounce));
    m_ball->GetTransform().SetPosition(m_ballPlace + height * Vector3::Up);
    m_ball->GetTransform().SetRotation(AngleAxis(360 * jump * jump * (3 - 2 * jump), Vector3::Right));
}

void MainMenuBackground::AddFlag()
{
    constexpr float Height = 1.2F;
    m_flag = &ShowFlag(BallHelpers::GetColorForPlayer(m_ballPlayerIndex));
    m_flag->GetTransform().SetPosition(m_flagPlace + Height * Vector3::Up);
}

Task<> MainMenuBackground::RefreshVisualsAsync(bool playFlagAnim)
{
    const auto player = std::make_shared<RIROPlayer>(m_game->m_players.CreateLocalPlayer());
    const Task<> loading = LoadAndCacheCosmetics(player, m_game->m_visuals);
    co_await loading;
    const Task<> dressing = m_ball->RefreshVisuals(*player);
    co_await dressing;
    m_flag->UpdateFlag(player->m_flagMaterial.m_resource.Get(), playFlagAnim);
}

void MainMenuBackground::Describe(TypeBuilder<MainMenuBackground>& type)
{
    type.Base<Component>();
    type.Field<&MainMenuBackground::m_environment>("m_environment");
    type.Field<&MainMenuBackground::m_level>("m_level");
    type.Field<&MainMenuBackground::m_node>("m_node");
    type.Field<&MainMenuBackground::m_ballPlayerIndex>("m_ballPlayerIndex");
    type.Field<&MainMenuBackground::m_ballPlace>("m_ballPlace");
    type.Field<&MainMenuBackground::m_flagPlace>("m_flagPlace");
    type.Field<&MainMenuBackground::m_eye>("m_eye");
    type.Field<&MainMenuBackground::m_lookAt>("m_lookAt");
}

} // namespace Game
