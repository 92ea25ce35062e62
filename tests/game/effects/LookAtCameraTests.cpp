#include "engine/application/Application.h"
#include "engine/objects/Transform.h"
#include "game/effects/LookAtCamera.h"

#include <gtest/gtest.h>

namespace Game
{

TEST(LookAtCamera, TurnsToTheCamera)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    auto& camera = Engine::GameObject::Create("Camera").AddComponent<Engine::Camera>();
    camera.GetTransform().SetLocalPosition({3, 0, 4});
    auto& sign = Engine::GameObject::Create("Sign").AddComponent<LookAtCamera>();
    sign.m_camera = &camera;
    application.Step();
    EXPECT_NEAR(Length(sign.GetTransform().Forward() - Engine::Vector3{0.6F, 0, 0.8F}), 0, 0.001F);
}

TEST(LookAtCamera, TheWayToTheViewerIsLevel)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    EXPECT_EQ(WayToViewer({}), -Engine::Vector3::Forward);
    auto& camera = Engine::GameObject::Create("Camera").AddComponent<Engine::Camera>();
    camera.m_isMain = true;
    camera.GetTransform().SetLocalPosition({1, 9, 5});
    EXPECT_EQ(WayToViewer({1, 0, 2}), Engine::Vector3::Forward);
}

} // namespace Game
