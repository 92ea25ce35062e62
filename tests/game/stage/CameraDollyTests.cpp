#include "engine/application/Application.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/stage/camera/CameraDolly.h"

#include <gtest/gtest.h>

namespace Game
{

TEST(CameraDolly, TurnsCalmlyWhereABallRunsPastTheHole)
{
    using namespace Engine;
    constexpr float Fastest = 95; // Degrees a second.
    constexpr int FramesPerSecond = 60;

    const auto clock = std::make_shared<VirtualClockSource>();
    Application application({.m_clock = clock, .m_assets = OpenContent()});
    const Context::Scope current(application.GetContext());
    const Level level = Level::Load("LEVELS_T_SHAPE_01", 1);
    Transform& hole = GameObject::Create("Hole").GetTransform();
    Transform& ball = GameObject::Create("Ball").GetTransform();
    auto& dolly = GameObject::Create("Dolly").AddComponent<CameraDolly>();
    dolly.ShowLevel(level, hole, {0, 0, -20});
    dolly.SetHeightState(CameraDolly::HeightState::Default);
    dolly.SetOrbitState(CameraDolly::OrbitState::Tracker);
    ball.SetPosition({1, 0, -20});
    dolly.SetChaseTarget(&ball, true);

    float fastest = 0;
    float turned = 0;
    for (int frame = 0; frame < 6 * FramesPerSecond; ++frame)
    {
        const Vector3 before = dolly.GetTransform().Rotation() * Vector3::Forward;
        ball.SetPosition({1, 0, std::min(ball.Position().z + 0.5F, 20.0F)});
        clock->Advance(std::chrono::microseconds(1'000'000 / FramesPerSecond));
        application.Step();
        const Vector3 now = dolly.GetTransform().Rotation() * Vector3::Forward;
        const float turn = std::acos(std::clamp(Dot(before, now), -1.0F, 1.0F)) * 180 / std::numbers::pi_v<float>;
        fastest = std::max(fastest, turn * FramesPerSecond);
        turned += turn;
    }
    EXPECT_LT(fastest, Fastest);
    EXPECT_GT(turned, 170);
}

} // namespace Game
