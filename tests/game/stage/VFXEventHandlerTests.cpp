#include "engine/application/Application.h"
#include "engine/audio/Audio.h"
#include "engine/audio/openal/OpenAlDevice.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Find.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/online/RIROPlayerManager.h"
#include "game/stage/VFXEventHandler.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

#include <gtest/gtest.h>

namespace Game
{

namespace
{

class MatchTime : public Rollback::RollbackTime
{
public:
    MatchTime() : RollbackTime(16, Rollback::Substeps(6)) {}
    void Set(std::int64_t milliseconds) { SetSimTime(milliseconds, 0); }
};

class VFXEventHandlerTest : public testing::Test
{
protected:
    VFXEventHandlerTest()
    {
        m_handler.Initialise(
            {m_time, m_events, [this] { return m_isStalled; }}, *RIROPlayerManager::Instance(), m_pools);
    }

    // The match computes a sub-step, for the second time if it was corrected.
    void Simulate(int subStep, bool hasSplash, bool again = false)
    {
        const Rollback::SubFrame frame(subStep);
        m_events.SetCurrentSubstepFrameNumber(frame);
        if (hasSplash)
            m_events.QueueEvent(PlayVFXEvent{{1, 0, 2}, Engine::Vector3::Forward, VFXType::WaterSplash, 0});
        m_events.ProcessAndDispatchEvents(Rollback::SubFrame(0), again ? std::optional(frame) : std::nullopt);
    }

    std::size_t CountEffects() const { return Engine::FindObjects<PoolableVFX>().size(); }

    void Run(int milliseconds)
    {
        for (; milliseconds > 0; milliseconds -= 20)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_clock, .m_assets = Engine::OpenContent()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Core::ObjectPoolManager& m_pools = Engine::GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>();
    MatchTime m_time;
    Rollback::SimulationEventHandler m_events;
    bool m_isStalled = false;
    VFXEventHandler& m_handler = Engine::GameObject::Create("Effects").AddComponent<VFXEventHandler>();
};

} // namespace

TEST_F(VFXEventHandlerTest, AnEffectPlaysOnceAndEnds)
{
    Simulate(5, true);
    ASSERT_EQ(CountEffects(), 1U);
    EXPECT_EQ(Engine::FindObject<PoolableVFX>()->GetTransform().Position(), (Engine::Vector3{1, 0, 2}));
    Simulate(5, true, true); // A correction that changes nothing about it.
    EXPECT_EQ(CountEffects(), 1U);
    Run(3000);
    EXPECT_EQ(CountEffects(), 0U);
}

TEST_F(VFXEventHandlerTest, WhatDidNotHappenAfterAllIsTakenBack)
{
    Simulate(5, true);
    Simulate(5, false, true);
    EXPECT_EQ(CountEffects(), 0U);
    Simulate(6, true); // From the pool.
    EXPECT_EQ(CountEffects(), 1U);
    Run(3000);
    EXPECT_EQ(CountEffects(), 0U);
}

TEST_F(VFXEventHandlerTest, EffectsWaitWhileTheMatchStalls)
{
    Simulate(5, true);
    m_isStalled = true;
    Run(3000);
    EXPECT_EQ(CountEffects(), 1U);
    m_isStalled = false;
    Run(3000);
    EXPECT_EQ(CountEffects(), 0U);
}

TEST_F(VFXEventHandlerTest, EffectsFollowTheMatchsTime)
{
    Simulate(5, true); // At 80 ms.
    m_time.Set(300);
    m_handler.RefreshVFXTime();
    const auto* effect = Engine::FindObject<PoolableVFX>();
    ASSERT_TRUE(effect);
    EXPECT_TRUE(effect->GetGameObject().GetComponentInChildren<Engine::ParticleSystem>()->GetMesh(
        Engine::GameObject::Create("Camera").AddComponent<Engine::Camera>()));
    m_time.Set(40);
    m_handler.RefreshVFXTime();
    EXPECT_EQ(CountEffects(), 0U);
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

namespace
{

class MatchSoundTest : public testing::Test
{
protected:
    static constexpr int SamplesPerSecond = 8000;

    MatchSoundTest()
    {
        Engine::Audio::Current().LoadBank(Engine::BuiltFolder() / "streaming_assets/Sounds.bank");
        m_handler.Initialise(
            {m_time, m_events, [] { return false; }}, *RIROPlayerManager::Instance(),
            Engine::GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>());
        while (!Engine::Audio::Current().AreBanksLoaded())
            m_application.Step();
    }

    void Simulate(int subStep, std::optional<AudioType> sound, bool again = false)
    {
        const Rollback::SubFrame frame(subStep);
        m_events.SetCurrentSubstepFrameNumber(frame);
        if (sound)
            m_events.QueueEvent(PlayAudioEvent{*sound, MatchAsRaiser});
        m_events.ProcessAndDispatchEvents(Rollback::SubFrame(0), again ? std::optional(frame) : std::nullopt);
    }

    // The loudest of what is heard meanwhile.
    float Hear(int milliseconds)
    {
        float loudest = 0;
        for (; milliseconds > 0; milliseconds -= 20)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
            std::array<float, 2 * SamplesPerSecond / 50> samples{};
            m_device->Render(samples);
            for (const float sample : samples)
                loudest = std::max(loudest, std::abs(sample));
        }
        return loudest;
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    std::shared_ptr<Engine::OpenAlDevice> m_device = Engine::OpenAlDevice::OpenLoopback(SamplesPerSecond);
    Engine::Application m_application{{.m_clock = m_clock, .m_assets = Engine::OpenContent(), .m_audio = m_device}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    MatchTime m_time;
    Rollback::SimulationEventHandler m_events;
    VFXEventHandler& m_handler = Engine::GameObject::Create("Effects").AddComponent<VFXEventHandler>();
};

constexpr float Silence = 0.001F;

} // namespace

TEST_F(MatchSoundTest, AllSoundsOfTheMatchAreThere)
{
    int subStep = 0;
    for (const auto& [name, sound] : Engine::NamesBetween<AudioType::HitWall, AudioType::DirtSurface>())
    {
        Simulate(++subStep, sound);
        EXPECT_GT(Hear(100), 10 * Silence) << name;
        Simulate(subStep, {}, true);
        Hear(100);
    }
}

TEST_F(MatchSoundTest, WhatHappensFarAwayIsQuiet)
{
    const auto hear = [this](int subStep, float distance)
    {
        m_events.SetCurrentSubstepFrameNumber(Rollback::SubFrame(subStep));
        m_events.QueueEvent(PlayAudioEvent{AudioType::HitWall, 0, Engine::Vector3{0, 0, distance}});
        m_events.ProcessAndDispatchEvents(Rollback::SubFrame(0), {});
        return Hear(1000);
    };
    const float near = hear(5, 1);
    EXPECT_GT(near, 10 * Silence);
    EXPECT_LT(hear(9, 40), near / 4);
}

TEST_F(MatchSoundTest, ASoundPlaysOnceAndEndsWhereItsEventDidNotHappen)
{
    constexpr int WholeSound = 4000;
    Simulate(5, AudioType::WaterSplash);
    EXPECT_GT(Hear(100), 10 * Silence);
    Hear(WholeSound);
    Simulate(5, AudioType::WaterSplash, true);
    EXPECT_LT(Hear(300), Silence);

    Simulate(9, AudioType::WaterSplash);
    EXPECT_GT(Hear(100), 10 * Silence);
    Simulate(9, {}, true);
    Hear(200); // It fades out.
    EXPECT_LT(Hear(100), Silence);
}

} // namespace Game
