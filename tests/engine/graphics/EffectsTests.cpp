/*
 * Moves particles and trails through time and judges them by the meshes they give a camera. Run
 * advances a virtual clock and steps the whole application in frames of 20 ms, so no test waits
 * for real time. Simulate instead moves one particle system by itself. Counting works on quads, as
 * each particle or ribbon piece has four vertices.
 */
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
        // A rest shorter than a frame still takes a whole one: 260 ms are 13 frames, and 50 ms
        // would be 3.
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

    // Declared before m_application, which is given this clock when it is made.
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
    // Begins anew, so that the settings above hold from the start.
    system.Stop();
    system.Play();
    int ends = 0;
    system.OnStopped().Add([&ends] { ++ends; });

    Run(std::chrono::milliseconds(260));
    // The burst gives 3 and the rate 21 * 0.26 = 5.46, so 5 more.
    EXPECT_EQ(CountQuads(system), 8U);
    system.Pause();
    Run(std::chrono::seconds(5));
    EXPECT_EQ(CountQuads(system), 8U);
    system.Play();
    Run(std::chrono::milliseconds(300));
    // After 0.56 s the duration of 0.5 s is over, so nothing new comes, but the system isn't
    // stopped while particles live. There are 3 + 10 of them, from 21 * 0.5 = 10.5, and none has
    // reached its lifetime of 1 s.
    EXPECT_FALSE(system.IsPlaying());
    EXPECT_FALSE(system.IsStopped());
    EXPECT_EQ(CountQuads(system), 13U);
    system.Pause(); // What is left of it waits, too, and goes on.
    Run(std::chrono::seconds(5));
    system.Play();
    EXPECT_EQ(CountQuads(system), 13U);
    EXPECT_EQ(ends, 0);
    Run(std::chrono::seconds(2));
    EXPECT_TRUE(system.IsStopped());
    EXPECT_EQ(ends, 1);
}

TEST_F(EffectsTest, ParticlesCircleShowPicturesAndWait)
{
    auto& texture = Texture::Create(Image(40, 10));
    auto& system = m_object.AddComponent<ParticleSystem>();
    m_object.GetTransform().SetPosition({10, 0, 0});
    // Four pictures side by side, each a quarter of the texture's width, so look() gets a
    // picture's number from its left edge: u * 4.
    for (const float left : {0.0F, 10.0F, 20.0F, 30.0F})
        system.m_pictures.emplace_back(&Sprite::Create(texture, {left, 0, 10, 10}));
    system.m_pictureRate = 1;
    system.m_delay = 1;
    system.m_rate = 0;
    system.m_burst = 1;
    system.m_loops = false;
    system.m_lifetime = {10, 10};
    system.m_speed = {};
    system.m_steady = 0.5F;
    system.m_endSize = 1;
    system.m_radius = 5;
    // Still within the delay of 1 s. The next 0.2 s pass it, which leaves the particle 0.1 s old.
    system.Simulate(0.9F, false, true);
    EXPECT_EQ(CountQuads(system), 0U);

    struct Shown
    {
        Vector3 m_place; // From the object on.
        float m_picture;
        int m_alpha;
    };
    const auto look = [&]() -> Shown
    {
        const std::vector<Vertex>& corners = system.GetMesh(m_camera)->m_vertices;
        // Corners 0 and 2 are opposite each other, so their mean is the particle's middle.
        const Vector3 middle = (corners[0].m_position + corners[2].m_position) / 2;
        return {middle - m_object.GetTransform().Position(), corners[0].m_uv.x * 4, corners[0].m_colour.a};
    };
    system.Simulate(0.2F, false, false);
    const Shown first = look();
    system.m_swirl = 90;
    system.Simulate(1, false, false);
    const Shown turned = look();
    // 90 degrees a second for 1 s is a quarter turn about the vertical axis, which takes (x, y, z)
    // to (z, y, -x).
    EXPECT_LT(Distance(turned.m_place, {first.m_place.z, first.m_place.y, -first.m_place.x}), 0.01F);
    // One picture a second, and after the last, 3, comes 0 again.
    EXPECT_EQ(turned.m_picture, std::fmod(first.m_picture + 1, 4.0F));
    EXPECT_EQ(turned.m_alpha, 255);

    system.m_swirl = 0;
    system.m_pull = 1;
    system.Simulate(6.4F, false, false);
    const Shown pulled = look();
    // The pull leads to the vertical axis, not to the object's middle, so the height stays.
    EXPECT_LT(std::hypot(pulled.m_place.x, pulled.m_place.z), 0.01F * Length(first.m_place));
    EXPECT_FLOAT_EQ(pulled.m_place.y, first.m_place.y);
    // The particle is now 0.1 + 1 + 6.4 = 7.5 s old. It is opaque for the steady half of its 10 s
    // and then fades, so at 7.5 s half is left: about 128 of 255.
    EXPECT_NEAR(pulled.m_alpha, 128, 6);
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
    // The last argument tells whether to start over. With false this goes on from 0.5 s and must
    // arrive at the same picture as one step of 1 s.
    system.Simulate(0.5F, false, false);
    EXPECT_TRUE(picture() == first);
    EXPECT_FALSE(system.IsPlaying());
}

TEST_F(EffectsTest, ATrailFollowsAndForgets)
{
    auto& trail = m_object.AddComponent<TrailRenderer>();
    trail.m_time = 0.2F;
    auto& particles = m_object.AddComponent<ParticleSystem>();
    particles.m_rate = 0;
    particles.m_ratePerMetre = 1;
    for (int i = 0; i < 50; ++i)
    {
        m_object.GetTransform().SetPosition({float(i) * 0.5F, 0, 0});
        Run(std::chrono::milliseconds(20));
    }
    const std::size_t pieces = CountQuads(trail);
    // A piece lasts 0.2 s, which is 10 frames of 20 ms, with one to spare either way.
    EXPECT_GE(pieces, 9U);
    EXPECT_LE(pieces, 11U);
    const std::size_t count = CountQuads(particles);
    // The way is 49 * 0.5 = 24.5 metres long, at one particle a metre.
    EXPECT_NEAR(float(count), 24, 2);

    m_object.GetTransform().SetPosition({100, 0, 0}); // A jump, not a way.
    Run(std::chrono::milliseconds(20));
    // The jump of 75.5 metres clears the ribbon instead of stretching it, and it must not bring a
    // particle for each metre.
    EXPECT_EQ(CountQuads(trail), 0U);
    EXPECT_LE(CountQuads(particles), count);
}
