#include "engine/application/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/effects/ParticleSystem.h"
#include "engine/graphics/effects/TrailRenderer.h"
#include "engine/objects/Transform.h"
#include "engine/time/ClockSource.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class EffectsTest : public testing::Test
{
protected:
    void Run(std::chrono::milliseconds time)
    {
        for (; time.count() > 0; time -= std::chrono::milliseconds(20))
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }

    // Particles, or pieces of a ribbon.
    std::size_t CountQuads(Renderer& renderer) const
    {
        const Mesh* mesh = renderer.GetMesh(m_camera);
        return mesh ? mesh->m_vertices.size() / 4 : 0;
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock}};
    Context::Scope m_current{m_application.GetContext()};
    Camera& m_camera = GameObject::Create("Camera").AddComponent<Camera>();
    GameObject& m_object = GameObject::Create("Effect");
};

} // namespace

TEST_F(EffectsTest, ParticlesComeLiveAndEnd)
{
    auto& system = m_object.AddComponent<ParticleSystem>();
    system.m_loops = false;
    system.m_duration = 0.5F;
    system.m_rate = 21;
    system.m_burst = 3;
    system.m_lifetime = {1, 1};
    system.Stop();
    system.Play();
    int ends = 0;
    system.OnStopped().Add([&ends] { ++ends; });

    Run(std::chrono::milliseconds(260));
    EXPECT_EQ(CountQuads(system), 8U);
    system.Pause();
    Run(std::chrono::seconds(5));
    EXPECT_EQ(CountQuads(system), 8U);
    system.Play();
    Run(std::chrono::milliseconds(300));
    EXPECT_FALSE(system.IsPlaying());
    EXPECT_FALSE(system.IsStopped());
    EXPECT_EQ(CountQuads(system), 13U);
    EXPECT_EQ(ends, 0);
    Run(std::chrono::seconds(2));
    EXPECT_TRUE(system.IsStopped());
    EXPECT_EQ(ends, 1);
}

TEST_F(EffectsTest, ASeedGivesTheSameParticlesHoweverTheyAreReached)
{
    auto& system = m_object.AddComponent<ParticleSystem>();
    system.m_spread = 180;
    const auto picture = [&] { return std::vector(system.GetMesh(m_camera)->m_vertices); };
    system.SetRandomSeed(5);
    system.Simulate(1, false, true);
    const std::vector<Vertex> first = picture();
    system.SetRandomSeed(5);
    system.Simulate(0.5F, false, true);
    EXPECT_FALSE(picture() == first);
    system.Simulate(0.5F, false, false);
    EXPECT_TRUE(picture() == first);
    EXPECT_FALSE(system.IsPlaying());
}

TEST_F(EffectsTest, ATrailFollowsAndForgets)
{
    auto& trail = m_object.AddComponent<TrailRenderer>();
    trail.m_time = 0.2F;
    for (int i = 0; i < 50; ++i)
    {
        m_object.GetTransform().SetPosition({float(i) * 0.5F, 0, 0});
        Run(std::chrono::milliseconds(20));
    }
    const std::size_t pieces = CountQuads(trail);
    EXPECT_GE(pieces, 9U);
    EXPECT_LE(pieces, 11U);

    m_object.GetTransform().SetPosition({100, 0, 0}); // A jump, not a way.
    Run(std::chrono::milliseconds(20));
    EXPECT_EQ(CountQuads(trail), 0U);
}
