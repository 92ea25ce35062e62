#include "engine/application/Application.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"
#include "game/effects/PoolableVFX.h"

#include <gtest/gtest.h>

namespace Game
{

namespace
{

struct Owner : IVFXOwner
{
    void OnVFXEnded(PoolableVFX&) override { m_hasEnded = true; }
    void OnVFXDespawned(PoolableVFX&) override {}

    bool m_hasEnded = false;
};

} // namespace

TEST(PoolableVFXTest, AnAnimationStandsStillWhileItIsPausedAndEnds)
{
    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    const std::map<std::string, std::string, std::less<>> files = {
        {"pop.json", R"({"asset": {"type": "Engine::AnimationClip", "name": "pop", "m_length": 2}})"}};
    Engine::Application application({.m_clock = clock, .m_assets = std::make_shared<Engine::MemorySource>(files)});
    const Engine::Context::Scope current(application.GetContext());
    Engine::ObjectFile::Contents contents;
    Engine::ObjectFile("Star", R"({"objects": [{"name": "Star", "components": [
        {"type": "Game::PoolableAnimation", "m_animation": "#1", "m_state": "pop"},
        {"id": 1, "type": "Engine::Animation", "m_clips": ["pop"]}]}]})")
        .Load(contents);
    contents.m_roots.front()->Place(Engine::SceneList::Current().Active());
    auto& star = *contents.m_roots.front()->GetComponent<PoolableVFX>();
    const auto run = [&](int quarters)
    {
        for (; quarters > 0; --quarters)
        {
            clock->Advance(std::chrono::milliseconds(250));
            application.Step();
        }
    };

    for (int time = 0; time < 2; ++time) // From the pool.
    {
        Owner owner;
        star.Initialise(1, owner, 0, 0, true);
        run(4);
        star.Pause();
        run(4);
        EXPECT_FLOAT_EQ(star.SimulationTime(), 1);
        star.Play();
        star.UpdateTime(0.5);
        EXPECT_FLOAT_EQ(star.SimulationTime(), 0.5F);
        run(5);
        EXPECT_FALSE(owner.m_hasEnded);
        run(1);
        EXPECT_TRUE(owner.m_hasEnded);
    }
}

} // namespace Game
