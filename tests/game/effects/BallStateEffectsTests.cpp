#include "engine/application/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"
#include "game/effects/BallStateEffects.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Game
{

namespace
{

class BallStateEffectsTest : public testing::Test
{
protected:
    GameObject& Load(std::string_view components)
    {
        const std::string text = R"({"objects": [{"name": "Ball", "components": [
            {"type": "Game::BallStateEffectManager", "m_minSpeed": 1}, )" +
                                 std::string(components) + "]}]}";
        ObjectFile::Contents contents;
        ObjectFile("Ball", text).Load(contents);
        contents.m_roots.front()->Place(SceneList::Current().Active());
        m_application.Step();
        return *contents.m_roots.front();
    }

    void Move(GameObject& ball, const Vector3& velocity)
    {
        constexpr auto FrameLength = std::chrono::milliseconds(20);
        Transform& transform = ball.GetTransform();
        transform.SetPosition(transform.Position() + velocity * 0.02F);
        m_clock->Advance(FrameLength);
        m_application.Step();
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock}};
    Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(BallStateEffectsTest, AnAnimatorLearnsHowTheBallMoves)
{
    GameObject& ball = Load(R"({"id": 1, "type": "Engine::Animator"},
        {"type": "Game::AnimationTriggerEffect", "m_animator": "#1", "m_stateKey": "state", "m_speedKey": "speed"})");
    const Animator& animator = *ball.GetComponent<Animator>();
    const struct
    {
        float m_speed;
        BallMotion m_state;
        float m_shownSpeed;
    } frames[] = {{0.5F, BallMotion::Idle, 0},  {2, BallMotion::Hit, 2},     {2, BallMotion::Movement, 2},
                  {5, BallMotion::Movement, 5}, {0.5F, BallMotion::Idle, 0}, {3, BallMotion::Hit, 3}};
    for (const auto& frame : frames)
    {
        Move(ball, {frame.m_speed, 0, 0});
        EXPECT_EQ(BallMotion(animator.GetFloat("state")), frame.m_state) << "at " << frame.m_speed;
        EXPECT_NEAR(animator.GetFloat("speed"), frame.m_shownSpeed, 0.01F);
    }
}

TEST_F(BallStateEffectsTest, AFaceLooksWhereTheBallRollsAndThenPerhapsBack)
{
    auto& camera = GameObject::Create("Camera").AddComponent<Camera>();
    camera.m_isMain = true;
    camera.GetTransform().SetPosition({0, 20, -50});
    for (const bool looksBack : {false, true})
    {
        GameObject& ball = Load(
            R"({"type": "Game::FaceMovementEffect", "m_smoothing": 50, "m_looksUp": 0.5, "m_looksBack": )" +
            std::string(looksBack ? "true}" : "false}"));
        const auto way = [&] { return ball.GetTransform().Rotation() * Vector3::Forward; };
        Move(ball, {4, 0, 0});
        Move(ball, {4, 0, 0});
        EXPECT_NEAR(way().x, 1, 0.01F);
        Move(ball, {});
        Move(ball, {});
        EXPECT_NEAR(way().x, looksBack ? 0 : 1, 0.01F);
        EXPECT_NEAR(way().y / way().z, looksBack ? -0.2F : 0, 0.01F); // Half as high as the camera.
        for (int frame = 0; frame < 3; ++frame)
            Move(ball, {0, -9, 0});
        EXPECT_NEAR(way().y, looksBack ? 0.2F : -1, 0.01F); // Heads with hats don't lie down as they drop.
    }
}

TEST_F(BallStateEffectsTest, ParticlesOfARestingBallFadeOrStay)
{
    for (const bool freezes : {false, true})
    {
        GameObject& ball = Load(
            R"({"id": 1, "type": "Engine::ParticleSystem", "m_playsAtOnce": false, "m_rate": 100, "m_lifetime": [0.2, 0.2]},
               {"type": "Game::BallParticlesController", "m_ballParticlesFx": "#1", "m_freezeParticlesOnStop": )" +
            std::string(freezes ? "true}" : "false}"));
        const ParticleSystem& particles = *ball.GetComponent<ParticleSystem>();
        EXPECT_FALSE(particles.IsPlaying());
        for (int frame = 0; frame < 5; ++frame)
            Move(ball, {25, 0, 0});
        EXPECT_TRUE(particles.IsPlaying());
        EXPECT_NEAR(particles.m_simulationSpeed, 2, 0.01F);
        for (int frame = 0; frame < 30; ++frame)
            Move(ball, {});
        EXPECT_FALSE(particles.IsPlaying());
        EXPECT_EQ(particles.IsStopped(), !freezes);

        for (const float speed : {25, 25, 0, 0, 25}) // The second shot comes while the first one's still fade.
            Move(ball, {speed, 0, 0});
        EXPECT_TRUE(particles.IsPlaying());
    }
}

} // namespace Game
