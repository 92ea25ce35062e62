#include "engine/application/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/SceneManager.h"
#include "engine/text/Format.h"
#include "engine/time/ClockSource.h"
#include "engine/window/Window.h"
#include "game/customization/VisualDatabases.h"
#include "game/effects/PoolableVFX.h"
#include "game/stage/GoalFlag.h"
#include "packages/models/Model.h"
#include "tests/pictures/Pictures.h"

using namespace Engine;
using namespace Game;

namespace
{

// The items of a kind beside each other, in the colours of the beach.
class CosmeticsTest : public testing::Test
{
protected:
    CosmeticsTest()
    {
        SceneManager::Current().LoadAdditiveNow("ENV_BEACH_01");
        m_camera.m_isMain = true;
        m_camera.m_fieldOfView = 15.5F;
        m_camera.GetTransform().SetPosition({0, 52, -48});
        m_camera.GetTransform().SetRotation(LookRotation({0, -26, 24}));
        AddGround();
    }

    void AddGround()
    {
        auto& mesh = Asset::Create<Mesh>();
        const auto corner = [](float x, float z) -> Vertex {
            return {.m_position = {x, 0, z}, .m_normal = Vector3::Up, .m_colour = ToColour32({0.5F, 0.82F, 0.4F, 1})};
        };
        mesh.AddQuad({corner(-60, -60), corner(-60, 60), corner(60, 60), corner(60, -60)});
        Show(mesh, &Material::Create(*Shader::Find("Stage/Toy")), {});
    }

    static GameObject& Show(const Mesh& mesh, Material* material, const Vector3& place)
    {
        auto& renderer = GameObject::Create("Shown").AddComponent<MeshRenderer>();
        renderer.m_mesh = &mesh;
        renderer.SetMaterial(material);
        renderer.GetTransform().SetPosition(place);
        return renderer.GetGameObject();
    }

    // What the game takes out of a bundle.
    template<class T>
    static T* Load(const AssetBundles::BundleResourceField<T>& field)
    {
        return Assets::Current().Load<T>(
            Format("Bundles/{0}/{1}/{2}", field.m_assetBundle, field.m_assetName, field.m_subAssetName));
    }

    // In rows, the default one first.
    template<class Database, class Function>
    static void ForEachItem(std::size_t columns, Function show)
    {
        const auto& database = *LoadResource<Database>("Cosmetics/" + std::string(Type::Of<Database>().ShortName()));
        const std::size_t lastRow = database.Count() / columns;
        const auto placeOf = [&](std::size_t item) -> Vector3
        {
            return {
                2.5F * (float(item % columns) - float(columns - 1) / 2), 0,
                4 * (float(lastRow) / 2 - float(item / columns))};
        };
        show(database.Default(), placeOf(0));
        for (std::size_t i = 0; i < database.Count(); ++i)
            show(database.GetAtIndex(i), placeOf(i + 1));
    }

    // With the same particles each time.
    static Transform& ShowEffect(const GameObject& effect, const Vector3& place)
    {
        GameObject& shown = Instantiate(effect, place, {});
        for (ParticleSystem* system : shown.GetComponentsInChildren<ParticleSystem>())
        {
            system->SetRandomSeed(1);
            system->Play();
        }
        return shown.GetTransform();
    }

    void Run(int milliseconds)
    {
        for (; milliseconds > 0; milliseconds -= 20)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }

    void ExpectLooksLike(const std::string& name)
    {
        EXPECT_TRUE(
            Tests::LooksLike(GraphicsDevice::Current().Read(nullptr), "tests/game/stage/pictures/" + name + ".png"));
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock, .m_assets = OpenContent()}};
    Context::Scope m_current{m_application.GetContext()};
    Window m_window{m_application, {.m_width = 960, .m_height = 640, .m_isOffscreen = true}};
    Camera& m_camera = GameObject::Create("Camera").AddComponent<Camera>();
};

} // namespace

TEST_F(CosmeticsTest, Balls)
{
    const Mesh& sphere = LoadResource<Models::Model>("Models/Ball")->GetMesh();
    ForEachItem<BallVisualDatabase>(
        10,
        [&](const BallVisualDefinition& ball, const Vector3& place)
        {
            const Vector3 middle = place + 0.75F * Vector3::Up;
            if (const GameObject* model = Load(ball.m_prefabResource))
                return void(Instantiate(*model, middle, {}));
            Material* material = Load(ball.m_materialResource);
            if (!material)
            {
                material = &Material::Create(*Shader::Find("Stage/Ball"));
                if (ball.m_id < 0)
                    material->Set("_backgroundColor", Colour{1, 0.75F, 0.1F, 1});
            }
            if (const Texture* image = Load(ball.m_imageResource))
                material->Set("_overlayImage", image);
            Show(sphere, material, middle).GetTransform().SetRotation(FromEuler({20, 10, 15}));
        });
    Run(200);
    ExpectLooksLike("Balls");
}

TEST_F(CosmeticsTest, Flags)
{
    auto& cloth = Asset::Create<Mesh>();
    GoalFlag::AddCloth(cloth);
    ForEachItem<FlagVisualDatabase>(
        10,
        [&](const FlagDefinition& flag, const Vector3& place) {
            Show(cloth, Load(flag.m_materialResource), place + Vector3{-1.1F, 0.5F, 0});
        });
    Run(200);
    ExpectLooksLike("Flags");
}

TEST_F(CosmeticsTest, Trails)
{
    std::vector<Transform*> trails;
    ForEachItem<BallTrailVisualDatabase>(
        11,
        [&](const BallTrailVisualDefinition& trail, const Vector3& place) {
            trails.push_back(&ShowEffect(*Load(trail.m_prefabResource), {place.x, 0.75F, 1.8F * place.z - 3}));
        });
    for (int step = 0; step < 25; ++step)
    {
        for (Transform* trail : trails)
            trail->SetPosition(trail->Position() + Vector3{0, 0, 0.18F});
        Run(20);
    }
    ExpectLooksLike("Trails");
}

TEST_F(CosmeticsTest, GoalEffects)
{
    m_camera.m_fieldOfView = 25;
    ForEachItem<GoalVFXVisualDatabase>(
        7,
        [&](const GoalVFXVisualDefinition& goal, const Vector3& place) {
            ShowEffect(*Load(goal.m_prefabResource), {2.4F * place.x, 0, 2.6F * place.z - 5});
        });
    Run(360);
    ExpectLooksLike("GoalEffects");
}
