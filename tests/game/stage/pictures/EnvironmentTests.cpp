#include "engine/application/Application.h"
#include "engine/async/Workers.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Daylight.h"
#include "engine/objects/Find.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/SceneManager.h"
#include "engine/text/Format.h"
#include "engine/time/ClockSource.h"
#include "engine/window/Window.h"
#include "game/stage/CourseView.h"
#include "game/stage/SceneryView.h"
#include "tests/pictures/Pictures.h"

using namespace Engine;
using namespace Game;

namespace
{

// A course with everything that there is, from above, with a ball of each kind at the start.
class EnvironmentTest : public testing::TestWithParam<const char*>
{
protected:
    void PlaceBalls(const Level& level)
    {
        constexpr const char* Kinds[] = {"Beach", "Disco", "Galaxy", "Lava", "Marble", "Watermelon"};
        Models::ModelBuilder builder;
        builder.AddSolid(Raise(Models::GroundPlan::Round(24), Models::Sphere(0.75F, 14, {})));
        auto& sphere = Asset::Create<Mesh>();
        builder.AddTo(sphere);
        for (std::size_t i = 0; i < std::size(Kinds); ++i)
        {
            auto& ball = GameObject::Create(Kinds[i]).AddComponent<MeshRenderer>();
            ball.m_mesh = &sphere;
            ball.SetMaterial(
                Assets::Current().Load<Material>(Format("Bundles/customisation/BallMaterials/{0}", Kinds[i])));
            ball.GetTransform().SetPosition(level.m_startPositions[i]);
            ball.GetTransform().SetRotation(FromEuler({50, 0, 30}));
        }
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock, .m_assets = OpenContent()}};
    Context::Scope m_current{m_application.GetContext()};
    Window m_window{m_application, {.m_width = 720, .m_height = 540, .m_isOffscreen = true}};
};

} // namespace

TEST_P(EnvironmentTest, LooksAsItWasFoundGood)
{
    const std::string name = GetParam();
    Workers::Current().SetInline(true);
    SceneManager::Current().LoadAdditiveNow(name);
    const Level level = Level::Load("LEVELS_MOON_LARGE_01", 4);
    const auto& look = *LoadResource<EnvironmentLook>("Environments/" + name);
    GameObject::Create("Course").AddComponent<CourseView>().Build(level, look.m_course);
    GameObject::Create("Scenery").AddComponent<SceneryView>().Build(level, look, FindObject<Daylight>()->m_haze);
    PlaceBalls(level);
    auto& camera = GameObject::Create("Camera").AddComponent<Camera>();
    camera.m_fieldOfView = 42;
    camera.GetTransform().SetPosition({0, 46, -44});
    camera.GetTransform().SetRotation(LookRotation({0, -46, 48}));

    m_clock->Advance(std::chrono::seconds(1));
    m_application.Step();
    EXPECT_TRUE(
        Tests::LooksLike(GraphicsDevice::Current().Read(nullptr), "tests/game/stage/pictures/" + name + ".png"));
}
INSTANTIATE_TEST_SUITE_P(All, EnvironmentTest, testing::Values("ENV_BEACH_01", "ENV_ISLAND_01", "ENV_REDROCK_01"));
