#include "engine/application/Application.h"
#include "engine/audio/openal/OpenAlDevice.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/audio/AudioManager.h"
#include "game/profile/RIROSave.h"

#include <gtest/gtest.h>

namespace Game
{

namespace
{

using Engine::Audio;
using MusicType = AudioManager::MusicType;

class AudioManagerTest : public testing::Test
{
protected:
    static constexpr int SamplesPerSecond = 8000;

    void Start()
    {
        Audio::Current().LoadBank(Engine::BuiltFolder() / "streaming_assets/Sounds.bank");
        const Engine::Task<bool> start = m_manager.Initialise();
        while (!start.IsComplete())
            m_application.Step();
    }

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

    static constexpr float Silence = 0.001F;

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    std::shared_ptr<Engine::OpenAlDevice> m_device = Engine::OpenAlDevice::OpenLoopback(SamplesPerSecond);
    Engine::Application m_application{{.m_clock = m_clock, .m_audio = m_device}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    AudioManager& m_manager = *AudioManager::Instance();
};

} // namespace

TEST_F(AudioManagerTest, StartsAsThePlayerLeftIt)
{
    RIROSave::AudioMusicMute.Set(true);
    RIROSave::AudioSFXVolume.Set(0.5F);
    Start();
    EXPECT_LT(Hear(1000), Silence);
    m_manager.ToggleMusicMuted();
    EXPECT_GT(Hear(1000), 10 * Silence);
    EXPECT_FALSE(RIROSave::AudioMusicMute.Get());
    EXPECT_EQ(Audio::Current().Bus("bus:/SFX").Volume(), 0.5F);

    m_manager.SetMusicVolume(1.5F);
    EXPECT_EQ(RIROSave::AudioMusicVolume.Get(), 1);
    m_manager.SetMusicVolume(-0.2F);
    EXPECT_EQ(RIROSave::AudioMusicVolume.Get(), 0);
    Hear(100);
    EXPECT_LT(Hear(500), Silence);
}

TEST_F(AudioManagerTest, OneMusicTakesOverFromTheOther)
{
    Start();
    m_manager.StartMusic(MusicType::Toy);
    Hear(3000); // The menu's fades out.
    EXPECT_GT(Hear(1000), 10 * Silence);
    m_manager.PauseMusic(true);
    Hear(100);
    EXPECT_LT(Hear(500), Silence);
    m_manager.StartMusic(MusicType::Toy); // Nothing new.
    EXPECT_LT(Hear(500), Silence);
    m_manager.PauseMusic(false);
    EXPECT_GT(Hear(1000), 10 * Silence);
}

TEST_F(AudioManagerTest, TimersCanBeSilencedAlone)
{
    Start();
    m_manager.StartMusic(MusicType::None);
    Hear(5000);
    m_manager.MuteTimers(true);
    m_manager.PlayOneShot("event:/SFX/Timers/CountdownTimer");
    EXPECT_LT(Hear(200), Silence);
    m_manager.PlayOneShot("event:/SFX/Bumper");
    EXPECT_GT(Hear(200), 10 * Silence);
    Hear(2000);
    m_manager.MuteTimers(false);
    m_manager.PlayOneShot("event:/SFX/Timers/CountdownTimer");
    EXPECT_GT(Hear(200), 10 * Silence);
}

} // namespace Game
