#include "game/stage/MatchStage.h"

#include "engine/graphics/Daylight.h"
#include "engine/objects/Find.h"
#include "engine/scenes/Assets.h"
#include "game/stage/BallsView.h"
#include "game/stage/CourseView.h"
#include "game/stage/MatchCamera.h"
#include "game/stage/SceneryView.h"
#include "game/stage/VFXEventHandler.h"
#include "game/world/Environment.h"
#include "game/world/LevelGroup.h"

namespace Game
{

using Engine::GameObject;

void MatchStage::Follow(RIROSimulation& simulation, const Managers& managers)
{
    GameObject& stage = GameObject::Create("Stage");
    KeepOnLoad(stage);
    auto& balls = GameObject::Create("Balls", &stage.GetTransform()).AddComponent<BallsView>();
    balls.Follow(simulation, managers.m_players, managers.m_visualData);
    GameObject::Create("Camera", &stage.GetTransform()).AddComponent<MatchCamera>().Follow(simulation, balls);
    GameObject::Create("Effects", &stage.GetTransform())
        .AddComponent<VFXEventHandler>()
        .Initialise(
            {*simulation.FramePacer(), simulation.Session()->EventHandler(),
             [&simulation] { return simulation.FramePacer()->Stalled(); }},
            managers.m_players, managers.m_pools);
}

void MatchStage::ShowNode(const LevelOverrideData& level)
{
    SceneStage::ShowNode(level);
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
    m_scenery->AddComponent<SceneryView>().Build(node.Record(), *look, light ? light->m_haze : Engine::Colour());
}

} // namespace Game
