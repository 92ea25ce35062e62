#include "engine/application/Application.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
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

// A star that grows by one clip, and has one size in the other.
class PoolableAnimationTest : public testing::Test
{
protected:
    PoolableVFX& MakeStar(const std::string& clip)
    {
        Engine::ObjectFile::Contents contents;
        Engine::ObjectFile(
            "Star", R"({"objects": [{"name": "Star", "components": [
            {"type": "Game::PoolableAnimation", "m_animation": "#1", "m_state": ")" +
                        clip + R"("},
            {"id": 1, "type": "Engine::Animation", "m_clips": ["grow", "pose"]}]}]})")
            .Load(contents);
        contents.m_roots.front()->Place(Engine::SceneList::Current().Active());
        return *contents.m_roots.front()->GetComponent<PoolableVFX>();
    }
    static float SizeOf(const PoolableVFX& star) { return star.GetGameObject().GetTransform().LocalScale().x; }
    void Run(int quarters)
    {
        for (; quarters > 0; --quarters)
        {
            m_clock->Advance(std::chrono::milliseconds(250));
            m_application.Step();
        }
    }

private:
    const std::map<std::string, std::string, std::less<>> m_files = {
        {"grow.json", R"({"asset": {"type": "Engine::AnimationClip", "name": "grow", "m_length": 2, "m_curves": [
            {"type": "Engine::Transform", "field": "scale.x",
             "curve": {"keys": [{"time": 0, "value": 1}, {"time": 2, "value": 3}]}}]}})"},
        {"pose.json", R"({"asset": {"type": "Engine::AnimationClip", "name": "pose", "m_length": 0, "m_curves": [
            {"type": "Engine::Transform", "field": "scale.x",
             "curve": {"keys": [{"time": 0, "value": 5}, {"time": 1, "value": 9}]}}]}})"}};
    const std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{
        {.m_clock = m_clock, .m_assets = std::make_shared<Engine::MemorySource>(m_files)}};
    const Engine::Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(PoolableAnimationTest, StandsStillWhileItIsPausedAndEnds)
{
    PoolableVFX& star = MakeStar("grow");
    for (int time = 0; time < 2; ++time) // From the pool.
    {
        Owner owner;
        star.Initialise(1, owner, 0, 0, true);
        Run(4);
        star.Pause();
        Run(4);
        EXPECT_FLOAT_EQ(star.SimulationTime(), 1);
        star.Play();
        star.UpdateTime(0.5);
        EXPECT_FLOAT_EQ(star.SimulationTime(), 0.5F);
        Run(5);
        EXPECT_FALSE(owner.m_hasEnded);
        Run(1);
        EXPECT_TRUE(owner.m_hasEnded);
    }
}

TEST_F(PoolableAnimationTest, WaitsAtItsStartWhenItComesWhileTheMatchStalls)
{
    PoolableVFX& star = MakeStar("grow");
    Owner owner;
    star.Initialise(1, owner, 0, 0, true);
    Run(9);
    EXPECT_FLOAT_EQ(SizeOf(star), 3);
    star.Initialise(2, owner, 0, 0, false);
    Run(1);
    EXPECT_FLOAT_EQ(SizeOf(star), 1);
}

TEST_F(PoolableAnimationTest, MayBeASinglePose)
{
    PoolableVFX& star = MakeStar("pose");
    Owner owner;
    star.Initialise(1, owner, 0, 0, true);
    star.UpdateTime(0.5);
    EXPECT_FLOAT_EQ(SizeOf(star), 5);
    EXPECT_FLOAT_EQ(star.SimulationTime(), 0);
    Run(1);
    EXPECT_TRUE(owner.m_hasEnded);
}

} // namespace Game
