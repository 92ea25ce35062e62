#include "game/screens/menu/MainMenuBackground.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Find.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/followers/IMatchStage.h"
#include "game/interface/RIROPopup.h"
#include "game/online/PlayerCosmetics.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/screens/menu/RIROTitleFramePopup.h"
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
    m_customizationChanged = {UIRefreshCallbacks::OnCustomizationChanged(), [this] { RefreshVisuals(); }};
}

Task<> MainMenuBackground::OnPop(Flow::FlowContext& /*context*/)
{
    m_customizationChanged.Reset();
    WakeMatchCamera();
    const Task<> level = m_game->m_stage.UnloadScene(m_level);
    const Task<> environment = m_game->m_stage.UnloadScene(m_environment);
    co_await level;
    co_await environment;
}

void MainMenuBackground::OnDestroy()
{
    m_customizationChanged.Reset();
    Backdrop::OnDestroy();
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
    m_game->m_stage.ShowNode({m_environment, m_level, m_node}, SeasonConfig::Season::None); // It has its own.
}

void MainMenuBackground::OnUpdate()
{
    if (m_camera) // Otherwise all of it is still to come.
    {
        MoveCamera();
        MoveBall();
    }
}

// In the wardrobe it looks further down, as that covers the lower half of the screen.
void MainMenuBackground::MoveCamera()
{
    constexpr float PerSecond = 8;
    const bool isInWardrobe = RIROTitleFramePopup::CurrentState() == RIROTitleFramePopup::State::Customization;
    const float step = 1 - std::exp(-PerSecond * Clock::Current().UnscaledDeltaTime());
    m_wardrobe = Lerp(m_wardrobe, isInWardrobe ? 1.0F : 0.0F, step);

    constexpr float Period = 24;
    constexpr float Widest = 9;          // In degrees.
    constexpr float FieldOfView = 50.5F; // So much that the title stays clear of the flag's picture.
    constexpr float WidestShape = 0.5F;  // On narrower screens it is wider, so that the ball keeps its share,
    constexpr float ForTitle = 100;      // and on wider ones, where the title takes more of the height.

    const float phase = float(std::fmod(Clock::Current().UnscaledTime(), Period)) / Period;
    const Quaternion sway = AngleAxis(Widest * std::sin(2 * std::numbers::pi_v<float> * phase), Vector3::Up);
    const Vector3 eye = m_ballPlace + sway * (m_eye - m_ballPlace);
    const Vector3 target = m_ballPlace + sway * (Lerp(m_lookAt, m_lookAtInWardrobe, m_wardrobe) - m_ballPlace);
    m_camera->GetTransform().SetPosition(eye);
    m_camera->GetTransform().SetRotation(LookRotation(target - eye));
    const Vector2 size = m_camera->PixelSize();
    const float wider = ForTitle * (std::clamp(size.x / size.y, WidestShape, InterfaceShape) - WidestShape);
    m_camera->m_fieldOfView = FieldOfViewFor(*m_camera, FieldOfView + wider, WidestShape);
}

// ---- What is the player's own --------------------------------------------------------------------------------------

void MainMenuBackground::AddBall()
{
    GameObject& object = GameObject::Create("Ball", &GetTransform());
    object.GetTransform().SetPosition(m_ballPlace);
    m_ball = &object.AddComponent<BallBoostVisualsComponent>();
    m_ball->Setup(m_ballPlayerIndex - 1, m_game->m_visuals);
    m_lastJump = Clock::Current().UnscaledTime() - 1; // The next one comes in its time.
}

// A somersault, and a little bounce after it. A new trail needs a longer way to be seen: a loop in the air.
void MainMenuBackground::MoveBall() const
{
    constexpr float Period = 7;
    constexpr float JumpHeight = 0.9F;
    constexpr float BounceHeight = 0.12F;
    constexpr float Bounce = 0.3F;
    constexpr float UprightInLoop = 0.65F; // From there on, for a picture of its face.

    const float loopRadius = Length(m_loop);
    const auto time = float(std::fmod(Clock::Current().UnscaledTime() - m_lastJump, Period));
    const float jumpTime = loopRadius > 0 ? 1.3F : 0.7F;
    const float jump = std::clamp(time / jumpTime, 0.0F, 1.0F);
    const auto turnAt = [](float part) { return 2 * std::numbers::pi_v<float> * part * part * (3 - 2 * part); };
    const float turn = turnAt(jump);
    const float spin = loopRadius > 0 ? turnAt(std::min(jump / UprightInLoop, 1.0F)) : turn;
    const float bounce = std::clamp((time - jumpTime) / Bounce, 0.0F, 1.0F);
    Vector3 way = 4 * BounceHeight * bounce * (1 - bounce) * Vector3::Up;
    if (loopRadius > 0)
        way = way + std::sin(turn) * m_loop + (1 - std::cos(turn)) * loopRadius * Vector3::Up;
    else
        way = way + 4 * JumpHeight * jump * (1 - jump) * Vector3::Up;
    m_ball->GetTransform().SetPosition(m_ballPlace + way);
    m_ball->GetTransform().SetRotation(AngleAxis(spin * 180 / std::numbers::pi_v<float>, Vector3::Right));
}

void MainMenuBackground::TakeLoop()
{
    m_loop = {-0.9F, 0, 0.9F};
    m_lastJump = Clock::Current().UnscaledTime();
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
    co_await LoadAndCacheCosmetics(player, m_game->m_visuals);
    co_await m_ball->RefreshVisuals(*player);
    m_flag->UpdateFlag(*player, playFlagAnim);
    const bool isNewTrail = std::exchange(m_trailId, player->m_ballTrailId) != player->m_ballTrailId;
    const bool isNewEffect = std::exchange(m_goalVfxId, player->m_goalVfxId) != player->m_goalVfxId;
    if (!playFlagAnim)
        co_return;
    m_loop = isNewTrail ? 0.75F * Vector3::Right : Vector3();
    m_lastJump = Clock::Current().UnscaledTime();
    if (isNewEffect)
        PlayGoalEffect(*player);
}

void MainMenuBackground::PlayGoalEffect(const RIROPlayer& player)
{
    constexpr float Distance = 3;     // Behind the ball.
    constexpr float Closeness = 0.3F; // Its parts may rise high above a hole, where nobody sees them here.

    const GameObject* prefab = player.m_goalVfx.m_resource.Get();
    if (!prefab || !prefab->GetComponent<PoolableGoalVFX>())
        return;
    GameObject& effect = Instantiate(*prefab, &GetTransform());
    effect.GetTransform().SetPosition(m_ballPlace + Distance * Vector3::Forward);
    for (Transform* part : effect.GetTransform().Children())
        part->SetLocalPosition(Closeness * part->LocalPosition());
    effect.GetComponent<PoolableGoalVFX>()->Initialise(PoolableVFX::NoEvent, *this, GetGameObject().m_layer, 0, true);
}

void MainMenuBackground::OnVFXEnded(PoolableVFX& effect)
{
    Destroy(&effect.GetGameObject());
}

void MainMenuBackground::Describe(TypeBuilder<MainMenuBackground>& type)
{
    type.Base<Component>();
    type.Fields<
        &MainMenuBackground::m_environment, &MainMenuBackground::m_level, &MainMenuBackground::m_node,
        &MainMenuBackground::m_ballPlayerIndex, &MainMenuBackground::m_ballPlace, &MainMenuBackground::m_flagPlace,
        &MainMenuBackground::m_eye, &MainMenuBackground::m_lookAt, &MainMenuBackground::m_lookAtInWardrobe>();
    type.Method<&MainMenuBackground::TakeLoop>("TakeLoop");
}

} // namespace Game
