#include "engine/application/Application.h"
#include "engine/async/Workers.h"
#include "engine/scenes/Assets.h"
#include "game/data/BalancingData.h"
#include "game/stage/SceneryView.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Game
{

// All of them, whatever the land, and none in the way.
TEST(SceneryView, ASeasonsThingsStandAroundTheCourse)
{
    Application application({.m_assets = OpenContent()});
    const Context::Scope current(application.GetContext());
    Workers::Current().SetInline(true);
    BalancingData balancing;
    balancing.LoadBuiltIn();
    const auto& levels = balancing.Get<LevelBalancingData>().Data();
    const auto& environments = balancing.Get<EnvironmentBalancingData>().Data();
    const auto& seasons = *LoadResource<SeasonalProps>("Environments/Seasons");
    auto& bare = Asset::Create<EnvironmentLook>(); // Without things of its own.
    for (const auto& [name, season] : EnumNames(SeasonalProps::Season()))
    {
        const LevelData& entry = levels[std::size_t(season) % levels.size()];
        const Level level = Level::Load(entry.m_id, entry.m_nodeIndex);
        const std::string& environment = environments[std::size_t(season) % environments.size()].m_id;
        bare.m_land = LoadResource<EnvironmentLook>("Environments/" + environment)->m_land;
        auto& view = GameObject::Create("Scenery").AddComponent<SceneryView>();
        view.Build(level, bare, {}, seasons.Of(season));
        application.Step();

        std::size_t expected = 0;
        for (const EnvironmentLook::Prop& prop : seasons.Of(season))
            expected += std::size_t(prop.m_count) * prop.m_model->GetMesh().m_vertices.size();
        EXPECT_EQ(expected == 0, season == SeasonalProps::Season::None);
        const auto parts = view.GetGameObject().GetComponentsInChildren<MeshRenderer>();
        const Mesh& props = *(*std::ranges::find(parts, "Props", &Component::Name))->m_mesh;
        EXPECT_EQ(props.m_vertices.size(), expected) << name << " on " << environment << '/' << entry.m_id;
        for (const Vertex& vertex : props.m_vertices)
            ASSERT_GT(Models::DistanceTo(level.m_outline, vertex.m_position), 0) << name << " on " << entry.m_id;
    }
}

} // namespace Game
