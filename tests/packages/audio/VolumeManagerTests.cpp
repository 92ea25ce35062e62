#include "engine/application/Application.h"
#include "engine/audio/Audio.h"
#include "packages/audio/VolumeManager.h"

#include <gtest/gtest.h>

namespace Sounds
{

namespace
{

struct OtherMusic : ISystemAudio
{
    explicit OtherMusic(const bool& isPlaying) : m_isPlaying(isPlaying) {}
    bool IsSystemMusicPlaying() const override { return m_isPlaying; }

    const bool& m_isPlaying;
};

bool IsMuted(std::string_view bus)
{
    return Engine::Audio::Current().Bus(bus).IsMuted();
}

} // namespace

TEST(VolumeManager, ABusIsHeardOnceEveryReasonForSilenceHasGone)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    bool hasOtherMusic = true;
    auto& system = Engine::GameObject::Create("System").AddComponent<SystemAudioManager>();
    system.SetPlatform(std::make_unique<OtherMusic>(hasOtherMusic));
    auto& volumes = Engine::GameObject::Create("Volumes").AddComponent<VolumeManager>();
    volumes.Initialise(system);
    EXPECT_TRUE(IsMuted("bus:/Music"));
    EXPECT_FALSE(IsMuted("bus:/SFX"));

    volumes.PushGlobalMute();
    volumes.PushGlobalMute();
    volumes.PushScopedMute("Music");
    hasOtherMusic = false;
    application.Pause(true);
    application.Pause(false);
    volumes.PopGlobalMute();
    EXPECT_TRUE(IsMuted("bus:/SFX"));
    volumes.PopGlobalMute();
    EXPECT_FALSE(IsMuted("bus:/SFX"));
    EXPECT_TRUE(IsMuted("bus:/Music"));
    volumes.PopScopedMute("Music");
    EXPECT_FALSE(IsMuted("bus:/Music"));
    EXPECT_THROW(volumes.PopGlobalMute(), std::logic_error);
}

TEST(VolumeManager, SettingsAreKept)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    auto& system = Engine::GameObject::Create("System").AddComponent<SystemAudioManager>();
    auto& volumes = Engine::GameObject::Create("Volumes").AddComponent<VolumeManager>();
    volumes.Initialise(system);
    volumes.SetCategoryVolume("SFX", 0.25F);
    volumes.SetCategoryMute("Music", true);
    Engine::DestroyImmediate(&volumes);

    auto& later = Engine::GameObject::Create("Later").AddComponent<VolumeManager>();
    later.Initialise(system);
    EXPECT_EQ(Engine::Audio::Current().Bus("bus:/SFX").Volume(), 0.25F);
    EXPECT_TRUE(later.IsCategoryMuted("Music"));
    EXPECT_TRUE(IsMuted("bus:/Music"));
}

} // namespace Sounds
