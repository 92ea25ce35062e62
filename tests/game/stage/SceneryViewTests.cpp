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

// By their colours, one after the other.
std::vector<std::span<const Vertex>> FindCopies(std::span<const Vertex> scenery, const Mesh& model)
{
    std::vector<std::span<const Vertex>> copies;
    for (;;)
    {
        const auto copy = std::ranges::search(scenery, model.m_vertices, {}, &Vertex::m_colour, &Vertex::m_colour);
        if (copy.empty())
            return copies;
        copies.emplace_back(copy.begin(), copy.end());
        scenery = {copy.end(), scenery.end()};
    }
}

} // namespace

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
    for (const auto& [name, season] : EnumNames(SeasonalProps::Season()))
    {
        const LevelData& entry = levels[std::size_t(season) % levels.size()];
        const Level level = Level::Load(entry.m_id, entry.m_nodeIndex);
        const std::string& environment = environments[std::size_t(season) % environments.size()].m_id;
        const auto& look = *LoadResource<EnvironmentLook>("Environments/" + environment);
        const auto build = [&](SceneryView::Props decoration) -> const std::vector<Vertex>&
        {
            auto& view = GameObject::Create("Scenery").AddComponent<SceneryView>();
            view.Build(level, look, {}, decoration);
            application.Step();
            const auto parts = view.GetGameObject().GetComponentsInChildren<MeshRenderer>();
            return (*std::ranges::find(parts, "Props", &Component::Name))->m_mesh->m_vertices;
        };
        const std::vector<Vertex>& plain = build({});
        const std::vector<Vertex>& decorated = build(seasons.Of(season));
        EXPECT_EQ(seasons.Of(season).empty(), season == SeasonalProps::Season::None);
        for (const EnvironmentLook::Prop& prop : seasons.Of(season))
        {
            const Mesh& model = prop.m_model->GetMesh();
            const auto copies = FindCopies(decorated, model);
            EXPECT_EQ(copies.size(), prop.m_count)
                << prop.m_model->Name() << " on " << environment << '/' << entry.m_id;
            EXPECT_TRUE(FindCopies(plain, model).empty());
            for (const auto copy : copies)
                for (const Vertex& vertex : copy)
                    ASSERT_GT(Models::DistanceTo(level.m_outline, vertex.m_position), 0) << prop.m_model->Name();
        }
    }
}

} // namespace Game
