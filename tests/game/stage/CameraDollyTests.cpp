#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/stage/camera/CameraDolly.h"

#include <gtest/gtest.h>

namespace Game
{

using namespace Engine;

class CameraDollyTest : public testing::Test
{
protected:
    static constexpr int FramesPerSecond = 60;

    void Step()
    {
        m_clock->Advance(std::chrono::microseconds(1'000'000 / FramesPerSecond));
        m_application.Step();
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock, .m_assets = OpenContent()}};
    Context::Scope m_current{m_application.GetContext()};
    const Level m_level = Level::Load("LEVELS_T_SHAPE_01", 1);
    Transform& m_hole = GameObject::Create("Hole").GetTransform();
    Transform& m_ball = GameObject::Create("Ball").GetTransform();
    CameraDolly& m_dolly = GameObject::Create("Dolly").AddComponent<CameraDolly>();
};

TEST_F(CameraDollyTest, TurnsCalmlyWhereABallRunsPastTheHole)
{
    constexpr float Fastest = 95; // Degrees a second.

    m_dolly.ShowLevel(m_level, m_hole, {0, 0, -20});
    m_dolly.SetHeightState(CameraDolly::HeightState::Default);
    m_dolly.SetOrbitState(CameraDolly::OrbitState::Tracker);
    m_ball.SetPosition({1, 0, -20});
    m_dolly.SetChaseTarget(m_ball, true);

    float fastest = 0;
    float turned = 0;
    for (int frame = 0; frame < 6 * FramesPerSecond; ++frame)
    {
        const Vector3 before = m_dolly.GetTransform().Rotation() * Vector3::Forward;
        m_ball.SetPosition({1, 0, std::min(m_ball.Position().z + 0.5F, 20.0F)});
        Step();
        const Vector3 now = m_dolly.GetTransform().Rotation() * Vector3::Forward;
        const float turn = std::acos(std::clamp(Dot(before, now), -1.0F, 1.0F)) * 180 / std::numbers::pi_v<float>;
        fastest = std::max(fastest, turn * FramesPerSecond);
        turned += turn;
    }
    EXPECT_LT(fastest, Fastest);
    EXPECT_GT(turned, 170);
}

// The camera is still far behind it.
TEST_F(CameraDollyTest, ShowsTheHoleWhereAFastBallHasJustSunk)
{
    constexpr int Frames = FramesPerSecond / 4;

    const Vector3 start{0, 0, -25};
    m_dolly.ShowLevel(m_level, m_hole, start);
    m_dolly.OnStageChanged(GameManager::Stage::PlayerHittingBall);
    m_ball.SetPosition(start);
    m_dolly.SetChaseTarget(m_ball, true);
    for (int frame = 0; frame < 3 * FramesPerSecond; ++frame)
        Step();
    for (int frame = 1; frame <= Frames; ++frame)
    {
        m_ball.SetPosition((1 - 0.88F * float(frame) / Frames) * start); // Last seen shortly before the hole.
        Step();
    }
    m_dolly.SetChaseTarget(m_hole, false);
    m_dolly.Celebrate();
    for (int frame = 0; frame < FramesPerSecond / 2; ++frame)
        Step();
    EXPECT_NEAR(m_dolly.GetCamera().WorldToViewportPoint(m_hole.Position()).y, 0.5F, 0.1F);
}

// Players see their own ball before their first shot, too, wherever others have pushed it.
TEST_F(CameraDollyTest, KeepsABallInThePictureThatWasPushedFromItsStart)
{
    const Vector3 start{0, 0, -20};
    m_dolly.ShowLevel(m_level, m_hole, start);
    m_ball.SetPosition(start);
    m_dolly.SetChaseTarget(m_ball, false);
    m_dolly.OnStageChanged(GameManager::Stage::PlayerHittingBall);
    for (int frame = 0; frame < 3 * FramesPerSecond; ++frame)
        Step();
    for (const Vector3& pushed : {Vector3{18, 0, -20}, Vector3{-18, 0, -20}, Vector3{0, 0, -45}, Vector3{0, 0, 15}})
    {
        m_ball.SetPosition(pushed);
        for (int frame = 0; frame < 4 * FramesPerSecond; ++frame)
            Step();
        const Vector3 seen = m_dolly.GetCamera().WorldToViewportPoint(pushed);
        EXPECT_NEAR(seen.x, 0.5F, 0.4F) << pushed.x << ' ' << pushed.z;
        EXPECT_NEAR(seen.y, 0.5F, 0.4F) << pushed.x << ' ' << pushed.z;
    }
}

// A window may have any shape.
TEST_F(CameraDollyTest, ShowsTheCourseAsLargeOnEveryWideScreen)
{
    const auto lengthOn = [this](int width, int height)
    {
        Device::Current().m_screenWidth = width;
        Device::Current().m_screenHeight = height;
        const Vector3 start{0, 0, -20};
        m_dolly.ShowLevel(m_level, m_hole, start);
        m_ball.SetPosition(start);
        m_dolly.SetChaseTarget(m_ball, true);
        const Camera& camera = m_dolly.GetCamera();
        return camera.WorldToViewportPoint(m_hole.Position()).y - camera.WorldToViewportPoint(start).y;
    };
    EXPECT_NEAR(lengthOn(1280, 800), lengthOn(1920, 1080), 0.01F);
}

} // namespace Game
