#include "game/stage/MatchStage.h"

#include "engine/audio/AudioListener.h"
#include "engine/graphics/Daylight.h"
#include "engine/objects/Find.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "game/audio/PlacementSounds.h"
#include "game/followers/LeaderboardManager.h"
#include "game/online/PlayerCosmetics.h"
#include "game/online/RIROPlayerManager.h"
#include "game/stage/BallsView.h"
#include "game/stage/Club.h"
#include "game/stage/CourseView.h"
#include "game/stage/GoalFlag.h"
#include "game/stage/SceneryView.h"
#include "game/stage/VFXEventHandler.h"
#include "game/stage/camera/CameraDolly.h"
#include "game/stage/camera/CameraHandler.h"
#include "game/stage/camera/CameraLocalInput.h"
#include "game/stage/hand/BallLocalInput.h"
#include "game/stage/hand/BallPullbackEffect.h"
#include "game/stage/hand/ToyInputManager.h"
#include "game/world/Environment.h"
#include "game/world/LevelGroup.h"

namespace Game
{

using Engine::GameObject;

namespace
{

// At the game's start, and most of the year, nothing has to be loaded for that.
SceneryView::Props DecorationFor(SeasonConfig::Season season)
{
    if (season == SeasonConfig::Season::None)
        return {};
    return Engine::LoadResource<SeasonalProps>("Environments/Seasons")->Of(season);
}

} // namespace

void MatchStage::Follow(RIROSimulation& simulation, const Managers& managers)
{
    GameObject& stage = GameObject::Create("Stage");
    m_stage = &stage;
    KeepOnLoad(stage);
    auto& balls = GameObject::Create("Balls", &stage.GetTransform()).AddComponent<BallsView>();
    balls.Follow(simulation, managers.m_players, managers.m_visualData);
    m_balls = &balls;
    m_players = &managers.m_players;
    m_leaderboard = &managers.m_leaderboard;
    m_visualData = &managers.m_visualData;
    managers.m_leaderboard.OnWinnersChanged().Add([this] { ShowWinnersFlag(true); });
    AddCamera(simulation, managers.m_game, balls);
    m_effects = &GameObject::Create("Effects", &stage.GetTransform()).AddComponent<VFXEventHandler>();
    m_effects->Initialise(
        {*simulation.FramePacer(), simulation.Session()->EventHandler(),
         [&simulation] { return simulation.FramePacer()->Stalled(); }},
        managers.m_players, managers.m_pools);
    simulation.Session()->EventHandler().EventTriggered<PlayAudioEvent>().Add(
        [this](int, SubFrame, const PlayAudioEvent& event)
        {
            if (event.m_type == AudioType::Bumper && m_course)
                m_course->GetComponent<CourseView>()->HitBumper(event.m_raiser);
        });
}

void MatchStage::AddCamera(RIROSimulation& simulation, GameManager& game, const BallsView& balls)
{
    Engine::Transform& stage = m_stage->GetTransform();
    GameObject& rig = GameObject::Create("Camera", &stage);
    auto& dolly = rig.AddComponent<CameraDolly>();
    rig.AddComponent<Engine::AudioListener>(); // At what is followed: the camera is far above all sounds.
    dolly.Listen(game.OnStageChanged(), [&dolly](GameManager::Stage next) { dolly.OnStageChanged(next); });
    auto handler = std::make_unique<CameraHandler>(simulation, balls, dolly);
    m_camera = handler.get();
    auto& cameraInput = rig.AddComponent<CameraLocalInput>();
    cameraInput.Follow(dolly);
    cameraInput.OnTapped().Add([this] { m_camera->SpectateNext(); });
    simulation.AddHandler(std::move(handler));

    Engine::Instantiate(*Engine::LoadResource<Club>("Club/Club"), &stage).Follow(simulation);
    auto& aim = GameObject::Create("Aim", &stage).AddComponent<BallPullbackEffect>();
    m_aim = &aim.GetGameObject();
    auto& ballInput = m_aim->AddComponent<BallLocalInput>();
    ballInput.Follow(simulation, dolly.GetCamera(), aim);
    ToyInputManager::Create(stage).SetControllers(ballInput, cameraInput);
}

void MatchStage::ShowNode(const LevelOverrideData& level, SeasonConfig::Season season)
{
    SceneStage::ShowNode(level, season);
    const auto* look = Engine::LoadResource<EnvironmentLook>("Environments/" + level.m_environment);
    if (!look)
        throw std::runtime_error("Nobody knows how " + level.m_environment + " looks");
    for (const Engine::Ref<GameObject>& former : {m_course, m_scenery})
        if (former)
            Engine::Destroy(former.Get());

    LevelNode& node = *Engine::FindObject<LevelGroup>()->ActiveLevel();
    m_course = &GameObject::Create("Course", &node.GetTransform());
    m_course->AddComponent<CourseView>().Build(node.Record(), look->m_course);

    const auto* light = Engine::FindObject<Engine::Daylight>();
    m_scenery = &GameObject::Create("Scenery", &Engine::FindObject<EnvironmentShape>()->GetTransform());
    m_scenery->AddComponent<SceneryView>().Build(
        node.Record(), *look, light ? light->m_haze : Engine::Colour(), DecorationFor(season));
    ShowWinnersFlag(false);
    m_camera->ShowLevel(node.Record(), node.Goal()->GetTransform());
}

void MatchStage::ShowWinnersFlag(bool playAnim)
{
    if (!m_course)
        return;
    auto& flag = *m_course->GetComponentInChildren<GoalFlag>();
    const PlayerId current = m_leaderboard->Current().m_level;
    if (const auto* winner = m_players->GetPlayerByID(current.IsNone() ? m_leaderboard->Previous().m_level : current))
        flag.UpdateFlag(*winner, playAnim);
    else
        ShowDefaultFlag(&flag).Forget();
}

Engine::Task<> MatchStage::ShowDefaultFlag(Engine::Ref<GoalFlag> flag) const
{
    const auto nobody = std::make_shared<RIROPlayer>(); // Who wears the default of everything.
    co_await LoadAndCacheCosmetics(nobody, *m_visualData);
    if (flag && !flag->HasDesign())
        flag->UpdateFlag(*nobody, false);
}

void MatchStage::ShowBalls(bool isShown)
{
    m_balls->m_isShown = isShown;
    m_aim->SetActive(isShown);
}

void MatchStage::ShowBoost(const Ball& ball)
{
    m_balls->ShowBoost(ball);
}

void MatchStage::PlaySunkSound(int placement)
{
    Game::PlaySunkSound(placement);
}

void MatchStage::PlayFinalCelebration(int placement)
{
    PlayFinalSound(placement);
}

} // namespace Game
