#include "engine/application/Application.h"
#include "engine/async/Workers.h"
#include "engine/scenes/Assets.h"
#include "game/data/BalancingData.h"
#include "game/stage/SceneryView.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Game
{

namespace
{

const Mesh& PropsOf(const SceneryView& view)
{
    const auto renderers = view.GetGameObject().GetComponentsInChildren<MeshRenderer>();
    return *(*std::ranges::find(renderers, "Props", &Component::Name))->m_mesh;
}

} // namespace

// All of them, whatever the land, and none on the course.
TEST(SceneryView, ASeasonsThingsStandAroundTheCourse)
{
    Application application({.m_assets = OpenContent()});
    const Context::Scope current(application.GetContext());
    Workers::Current().SetInline(true);
    BalancingData balancing;
    balancing.LoadBuiltIn();
    const auto& seasons = *LoadResource<SeasonalProps>("Environments/Seasons");
    auto& land = Asset::Create<EnvironmentLook>();
    const auto build = [&](const Level& level, SceneryView::Props decoration) -> const Mesh&
    {
        auto& view = GameObject::Create("Scenery").AddComponent<SceneryView>();
        view.Build(level, land, {}, decoration);
        application.Step();
        return PropsOf(view);
    };
    for (const NameData& environment : balancing.Get<EnvironmentBalancingData>().Data())
    {
        land.m_land = LoadResource<EnvironmentLook>("Environments/" + environment.m_id)->m_land;
        for (const auto& [name, season] : EnumNames(SeasonalProps::Season()))
        {
            const auto& levels = balancing.Get<LevelBalancingData>().Data();
            const LevelData& entry = levels[std::size_t(season) % levels.size()];
            const Level level = Level::Load(entry.m_id, entry.m_nodeIndex);
            std::size_t expected = 0;
            for (const EnvironmentLook::Prop& prop : seasons.Of(season))
                expected += std::size_t(prop.m_count) * prop.m_model->GetMesh().m_vertices.size();
            const Mesh& props = build(level, seasons.Of(season));
            EXPECT_EQ(props.m_vertices.size(), expected) << name << " in " << environment.m_id;
            EXPECT_EQ(expected == 0, season == SeasonalProps::Season::None);
            for (const Vertex& vertex : props.m_vertices)
                ASSERT_GT(Models::DistanceTo(level.m_outline, vertex.m_position), 0) << name << " on " << entry.m_id;
        }
    }
}

} // namespace Game
