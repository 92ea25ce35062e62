#include "engine/application/Application.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/interface/EnableInputScope.h"
#include "game/interface/InputManager.h"
#include "game/interface/RIRODarkenator.h"

#include <gtest/gtest.h>

namespace Game
{

TEST(EnableInputScope, TheNewestOneDecides)
{
    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application application{{.m_clock = clock, .m_assets = Engine::OpenContent()}};
    const Engine::Context::Scope current(application.GetContext());
    InputManager& input = *InputManager::Instance();
    input.m_eventSystem = &input.GetGameObject().AddComponent<Engine::EventSystem>();
    const RIRODarkenator& spinner = Engine::Instantiate(*Engine::LoadResource<RIRODarkenator>("Interface/Darkenator"));
    const auto wait = [&](int tenths)
    {
        for (; tenths > 0; --tenths)
        {
            clock->Advance(std::chrono::milliseconds(100));
            application.Step();
        }
    };

    auto waiting = std::make_unique<EnableInputScope>(false, "Waiting", true);
    EXPECT_FALSE(input.InputEnabled());
    wait(3);
    EXPECT_FALSE(spinner.Enabled());

    auto question = std::make_unique<EnableInputScope>(true, "Question");
    EXPECT_TRUE(input.InputEnabled());
    wait(10);
    EXPECT_FALSE(spinner.Enabled());

    question.reset();
    EXPECT_FALSE(input.InputEnabled());
    wait(3);
    EXPECT_FALSE(spinner.Enabled());
    wait(5);
    EXPECT_TRUE(spinner.Enabled());

    question = std::make_unique<EnableInputScope>(true, "Question");
    waiting.reset(); // Not in their order.
    question.reset();
    EXPECT_TRUE(input.InputEnabled());
    wait(5);
    EXPECT_FALSE(spinner.Enabled());
}

} // namespace Game
