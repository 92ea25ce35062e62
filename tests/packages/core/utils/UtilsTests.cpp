#include "engine/application/Application.h"
#include "engine/objects/Scene.h"
#include "packages/core/utils/PlatformUtility.h"
#include "packages/core/utils/TransformUtils.h"

#include <gtest/gtest.h>

using namespace Core;
using Engine::GameObject;

TEST(PlatformUtility, NamesTheSetPlatforms)
{
    using enum PlatformUtility::Platform;
    EXPECT_EQ(PlatformUtility::ToString(Unknown), "Unknown");
    EXPECT_EQ(PlatformUtility::ToString(iOS | Android), "Android, iOS");
    EXPECT_EQ(PlatformUtility::ToString(Everything), "Android, iOS, XBoxOne, PS4, PC, Switch, tvOS, PS5, XBoxSeries");
    EXPECT_TRUE(PlatformUtility::IsValidForActivePlatform(Android | PC));
    EXPECT_TRUE(PlatformUtility::IsAllPlatform(Everything) && !PlatformUtility::IsNoPlatform(PC));
}

TEST(TransformUtils, WorkOnWholeTrees)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    GameObject& top = GameObject::Create("a");
    GameObject& middle = GameObject::Create("b", &top.GetTransform());
    GameObject& low = GameObject::Create("c", &middle.GetTransform());
    EXPECT_EQ(TransformUtils::GetFullPath(low.GetTransform()), "a/b/c");
    EXPECT_EQ(TransformUtils::GetFullPathToRoot(low.GetTransform(), &top.GetTransform()), "b/c");

    TransformUtils::SetLayerRecusively(top, 4);
    EXPECT_EQ(low.m_layer, 4);
    TransformUtils::SetActive(std::vector<Engine::Ref<GameObject>>{nullptr, &middle}, false);
    TransformUtils::SetActive(std::vector{&low.GetTransform()}, false);
    EXPECT_FALSE(middle.ActiveSelf() || low.ActiveSelf());

    GameObject::Create("d", &top.GetTransform());
    TransformUtils::DestroyChildren(top.GetTransform(), false);
    EXPECT_EQ(top.GetTransform().Children().size(), 2U);
    application.Step();
    EXPECT_TRUE(top.GetTransform().Children().empty());
}
